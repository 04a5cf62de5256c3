import { BaseMock, MockNetworkError } from './base.ts';
import type { MockRequest } from './layer.ts';

const TRUE_API = '/api/v4/true-api';
const ESP_CHECK = '/api/v2/codes/check';

type CodeData = { groupIds: number[]; mrp?: number; quantity?: number };

/** The codes that a check of whatever protocol asks about. */
export function getCodes(request: Pick<MockRequest, 'body' | 'json'>): string[] {
  const { body } = request;
  const asked = ArrayBuffer.isView(body) ? JSON.parse(new TextDecoder().decode(body)) : request.json();
  return asked.codes ?? asked.marks.map(({ cis }: { cis: string }) => cis);
}

/** A code that may be sold. */
const getGoodCode = (cis: string, { groupIds, mrp, quantity }: CodeData) => ({
  cis,
  found: true,
  valid: true,
  verified: true,
  realizable: true,
  utilised: true,
  isTracking: true,
  sold: false,
  isBlocked: false,
  printView: cis,
  gtin: 'gtin',
  groupIds,
  packageType: 'UNIT',
  mrp,
  innerUnitCount: quantity,
});

export const getDefaultESPCodeResponse = (code: string, data: CodeData) => ({
  description: '',
  codes: [getGoodCode(code, data)],
  inst: 'inst',
  version: 'ver',
  isCheckedOffline: false,
  reqId: 'reqId',
  reqTimestamp: 123,
});

export const wrapESPResponse = (codesResponse: ReturnType<typeof getDefaultESPCodeResponse>[]) => ({ codesResponse });

export const getESPResponse = (codes: readonly string[], data: CodeData) =>
  wrapESPResponse(codes.map((code) => getDefaultESPCodeResponse(code, data)));

/** The marking system's own check. */
export class MockChZRequests extends BaseMock {
  /** One host for all checks. */
  mockCDNRequest() {
    this.api.interceptPath('get', `${TRUE_API}/cdn/info`, (_, response) => {
      response.body = { hosts: [{ host: 'https://marking.invalid' }] };
    });
  }

  /** "OK": every code may be sold; "NO_CONNECTION": no answer; with any other status none may. */
  onCheckMarksCZ({ status }: { status: string }) {
    this.api.interceptPath('post', `${TRUE_API}/codes/check`, (request, response) => {
      if (status === 'NO_CONNECTION') throw new MockNetworkError();
      const verdict = status === 'OK' ? {} : { valid: false, verified: false, realizable: false };
      const codes = getCodes(request).map((code) => ({ ...getGoodCode(code, { groupIds: [] }), ...verdict }));
      response.body = { codes, reqId: 'reqId', reqTimestamp: 123 };
    });
  }
}

/** The marking system's service on the workstation: every code may be sold. */
export class MockPiotRequest extends BaseMock {
  init() {
    // By this answer the register knows the newer protocol.
    this.api.interceptPath('head', ESP_CHECK, (_, response) => {
      response.status = 405;
    });
    this.api.interceptPath('post', ESP_CHECK, (request, response) => {
      // It is told the codes twice; under "codes" they are encoded.
      const { cis } = request.json() as { cis?: string[] };
      response.body = getESPResponse(cis ?? getCodes(request), { groupIds: [] });
    });
  }
}
