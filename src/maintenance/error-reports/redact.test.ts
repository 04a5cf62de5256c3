import { beforeAll, expect, it } from 'vitest';
import type { Breadcrumb, ReportEvent } from './event.ts';
import { redactErrorEvent, redactExpectedErrorMetric, sanitizeUrl } from './redact.ts';
import { coreClassName, filename } from './safe-values.ts';
import { teachNames } from './vocabulary.ts';

const ID = '0b9d3c0e-51f4-4c8a-9a0f-3f2d1c4b5a69';
const CORRELATION = '88fcb92e-c9b0-5598-85f1-f1b92d109d6e';
const frames = [{ function: 'pay', filename: '/home/ivanova/kassa/dist/main/entry.js', lineno: 3 }];

beforeAll(() => teachNames({ screens: ['DemandPage'], commands: ['receipt'] }));

const operation = (timestamp: number, data: object = {}): Breadcrumb => ({
  category: 'app.operation',
  timestamp,
  data: { operation: 'sync', phase: 'end', outcome: 'error', ...data },
});

it('lets nothing of the customer, the goods and the cashier through, and keeps what finds the fault', () => {
  // Whatever a customer or a cashier has given stands in every place that could carry it.
  const SECRETS = ['+7 900 123-45-67', '0104600000000015215GOOD', 'ivanova', 'Анна Иванова', 'anna@example.com'];
  const secret = SECRETS.join(' ');
  const path = 'C:\\Users\\ivanova\\kassa\\frWorker.js';
  const event = {
    platform: 'javascript',
    timestamp: 1000,
    message: secret,
    extra: { secret },
    request: { url: secret },
    server_name: secret,
    exception: {
      values: [
        {
          type: 'NativeLibraryError',
          value: secret,
          mechanism: { type: secret, handled: true },
          stacktrace: { frames: [{ function: 'print', filename: path, vars: { secret }, context_line: secret }] },
        },
      ],
    },
    threads: { values: [{ id: 1, name: secret, stacktrace: { frames: [{ filename: path }] } }] },
    tags: { operation: 'fr_command', process: 'worker', fr_vendor: 'atol', country: secret, customer: secret },
    contexts: {
      os: { name: 'Windows', version: '10.0.19045', kernel: secret },
      device: { arch: 'x64', name: secret },
      fr: { model: secret, firmware: '5.8.100', driver: secret },
      installation: { id: ID, owner: secret },
      operation: { correlation_id: CORRELATION, receipt: secret },
      error_policy: {
        codes: [
          { system: 'atol', code: 4, text: secret },
          { system: 'atol', code: 70_000 },
        ],
      },
      receipt: { secret },
    },
    breadcrumbs: [
      { category: 'console', message: secret, data: { secret } },
      { category: 'ui.click', message: secret, data: { secret } },
      {
        category: 'fetch',
        data: { method: 'GET', url: 'https://u:p@pos.example/entity/79001234567?q=Анна', status_code: 200 },
      },
      { category: 'app.screen', data: { screen: 'DemandPage', title: secret } },
      operation(990, { command: secret, duration_ms: 5 }),
    ],
    user: { id: ID, email: secret, username: secret },
    debug_meta: { images: [{ type: 'pe', code_file: path, debug_file: path }] },
  } as unknown as ReportEvent;

  const report = redactErrorEvent(event);
  const text = JSON.stringify(report);
  for (const word of [...SECRETS, '79001234567', 'u:p', 'Users']) expect(text).not.toContain(word);
  expect(report).toMatchObject({
    user: { id: ID },
    tags: { operation: 'fr_command', area: 'fr', screen: 'DemandPage', error_kind: 'handled', fr_vendor: 'atol' },
    contexts: { error_policy: { codes: [{ system: 'atol', code: 4 }] }, fr: { firmware: '5.8.100' } },
    exception: {
      values: [
        {
          type: 'NativeLibraryError',
          value: 'fr · fr_command · atol 4',
          stacktrace: { frames: [{ function: 'print', filename: 'frWorker.js' }] },
        },
      ],
    },
  });
  expect(report.breadcrumbs!.map(({ category }) => category)).toEqual([
    'diagnostic',
    'ui.click',
    'fetch',
    'app.screen',
    'app.operation',
  ]);
  expect(report.breadcrumbs![2]!.data).toEqual({
    method: 'GET',
    url: 'https://pos.example/entity/:id',
    status_code: 200,
  });
});

it.each<[string, ReportEvent, object]>([
  ['the operation that failed shortly before', { timestamp: 1000, breadcrumbs: [operation(980)] }, { area: 'sync' }],
  ['none that failed long ago', { timestamp: 1000, breadcrumbs: [operation(960)] }, { area: 'unknown' }],
  [
    'its own operation alone, when it has one',
    {
      timestamp: 1000,
      breadcrumbs: [operation(980), operation(900, { operation: 'auth', correlation_id: CORRELATION })],
      contexts: { operation: { correlation_id: CORRELATION } },
    },
    { area: 'auth' },
  ],
  ['the register, in its thread', { tags: { process: 'worker' } }, { area: 'fr' }],
  ['no crash that it only claims', { tags: { error_kind: 'crash' } }, { error_kind: 'unhandled' }],
])('an unhandled error belongs to %s', (_, event, tags) => {
  const exception = { values: [{ type: 'Error', mechanism: { handled: false }, stacktrace: { frames } }] };
  expect(redactErrorEvent({ ...event, exception }).tags).toMatchObject(tags);
});

it('tells of a process that has died what it can', () => {
  const shell = { details: { type: 'GPU', reason: 'oom', exitCode: 9, url: 'x' } };
  const report = redactErrorEvent({ platform: 'native', contexts: { shell } });
  expect(report.tags).toEqual({ error_kind: 'crash', area: 'crash_gpu' });
  expect(report.contexts!.shell).toEqual({ details: { type: 'GPU', reason: 'oom', exitCode: 9 } });
  expect(report.exception).toBeUndefined();
  expect(redactErrorEvent({}).exception).toEqual({ values: [{ type: 'UnknownError', value: '[redacted]' }] });
});

it.each<[(value: string) => string | undefined, string, string | undefined]>([
  [
    sanitizeUrl,
    'https://a.example:8443/api/posap/1.0/entity/b4f5?x=1#y',
    'https://a.example:8443/api/posap/:id/entity/:id',
  ],
  [sanitizeUrl, 'ftp://a.example/x', undefined],
  [sanitizeUrl, 'entity/x', undefined],
  [filename, 'C:\\Users\\Anna\\Resources\\App\\dist\\x.js?v=1', 'app:///dist/x.js'],
  [filename, 'file:///D:/anna/src/shared/errors/x.ts', 'bundle:///shared/errors/x.ts'],
  [filename, 'D:/shared/anna/dist/main/entry.js', 'entry.js'],
  [filename, '/home/anna/отчёт.js', '_____.js'],
  [coreClassName, '$c_Lapp_receipt_LimitError', 'LimitError'],
  [coreClassName, '$c_Lapp_Limit$undError$', 'Limit_Error'],
  [coreClassName, 'TypeError', 'TypeError'],
])('%o of %s', (read, value, safe) => {
  expect(read(value)).toBe(safe);
});

it('counts expected errors without a word of their own', () => {
  const contexts = { trace: { trace_id: 'A'.repeat(32) } };
  const spans = [{ data: { rule: 'SERR-32', operation: 'Анна', outcome: 'shown', count: -1 } }];
  expect(redactExpectedErrorMetric({ contexts, spans })).toMatchObject({
    contexts: { trace: { trace_id: '0'.repeat(32), span_id: '0'.repeat(16) } },
    measurements: { expected_error_total: { value: 0 } },
    spans: [
      {
        span_id: '0000000000000001',
        data: { rule: 'SERR-31', operation: 'unknown', outcome: 'shown', count: 0 },
      },
    ],
  });
});
