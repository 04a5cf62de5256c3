// npm run bench [-- GROUP]: measures, prints a line a figure, fails when one falls short.
import { readdirSync } from 'node:fs';
import { parse } from 'node:path';
import type { BenchGroup } from './figure.ts';

const groups = readdirSync(import.meta.dirname)
  .map((name) => parse(name).name)
  .filter((name) => !['figure', 'limits', 'run'].includes(name));
const wanted = process.argv.slice(2);
const unknown = wanted.filter((name) => !groups.includes(name));
if (unknown.length > 0) {
  console.error(`No group ${unknown.join(', ')}. There are: ${groups.join(', ')}`);
  process.exit(1);
}

const format = (value: number) => new Intl.NumberFormat('en', { maximumSignificantDigits: 4 }).format(value);

let short = 0;
// One after the other: groups would disturb each other's figures.
for (const group of wanted.length > 0 ? wanted : groups) {
  const { default: measure }: { default: BenchGroup } = await import(`./${group}.ts`);
  for (const { name, measured, limit, unit } of await measure()) {
    const good = measured <= limit;
    if (!good) short += 1;
    console.log(`${good ? '✓' : '✗'} ${group}: ${name}: ${format(measured)} ${unit} (at most ${format(limit)})`);
  }
}
process.exit(short > 0 ? 1 : 0);
