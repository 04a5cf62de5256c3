/*
 * Checks at the type level which operation signatures Handlers accepts and which it turns into a
 * sentence instead of a function type.
 */
import { expectTypeOf, test } from 'vitest';
import type { BusApi, Handlers } from './contract.ts';

interface Operations {
  save(id: string, value: number | undefined): Promise<void>;
  rows(sql: string): Record<string, string>[];
  leftOut(id: string, value?: number): void;
  loneAbsent(id: string | undefined): void;
  errorText(): { error?: string; id: string } | undefined;
}

test('an operation that would change on its way does not compile', () => {
  type Table = Handlers<Operations>;
  expectTypeOf<Table['save']>().parameters.toEqualTypeOf<[id: string, value: number | undefined, context: BusApi]>();
  expectTypeOf<Table['rows']>().toBeFunction();
  // Each of these three breaks a different rule, so its entry is a string literal type that no
  // handler function fits.
  expectTypeOf<Table['leftOut'] | Table['loneAbsent'] | Table['errorText']>().toBeString();
});
