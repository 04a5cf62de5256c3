/*
 * Pins down which of the two checks gives the verdict, and how marks are matched with answers.
 * Small builders make outcomes of the online service and the local module, and selectResult is
 * called on them directly, with no requests. Each outcome is boiled down to one string of status,
 * source and request id, so a row of the table shows at a glance whose word won.
 */
import { expect, test } from 'vitest';
import { CisStatus, NO_PRODUCT_INFO } from '#shared/domain/check-results.ts';
import { HttpCodeIsNotSuccess, Unknown } from '../local-module/errors.ts';
import { PiotOnlineValidationThrowable } from '../online/errors.ts';
import { markingCodeToIdentityCode } from './identity-code.ts';
import { type LocalModuleOutcome, type OnlineOutcome, selectResult } from './select-result.ts';

const GS = '\u001D';
const CODE = '010460000000001721abc';
/**
 * As a scanner may give it: a separator in front, then the code, then a tail after a second
 * separator. The answers below carry only CODE, so matching has to cope with both differences.
 */
const MARK = `${GS}${CODE}${GS}93dGVz`;

const online = (...codes: [cis: string, status: CisStatus][]): OnlineOutcome => ({
  kind: 'Success',
  value: {
    marks: codes.map(([cis, cisStatus]) => ({ cis, cisStatus, description: cis, productInfo: NO_PRODUCT_INFO })),
    reqId: 'online',
    reqTimestamp: 5,
  },
});
const failed = (kind: PiotOnlineValidationThrowable['kind']): OnlineOutcome => ({
  kind: 'Failure',
  error: new PiotOnlineValidationThrowable(kind),
});
const module = (cis: string, isBlocked: boolean): LocalModuleOutcome => ({
  kind: 'Success',
  value: [
    {
      kind: 'Validated',
      cis,
      isBlocked,
      gtin: '',
      sold: false,
      mrp: '100',
      description: '',
      reqId: 'module',
      reqTimestamp: '6',
      inst: 'i',
      ver: 'v',
    },
  ],
});
/**
 * The refused login and the other failure take different branches of selectResult, yet both must
 * come out as UNKNOWN OFFLINE.
 */
const refused: LocalModuleOutcome = { kind: 'Failure', error: new HttpCodeIsNotSuccess(401, 4010, '') };
const away: LocalModuleOutcome = { kind: 'Failure', error: new Unknown('') };
const good = module(CODE, false);
const blocked = module(CODE, true);

// One UNKNOWN online is enough to pass the whole list to the module, which is why the second row
// ends in INVALID although CODE itself was OK online. An undefined module means it wasn't asked,
// which differs from one that failed: "no internet, no module" has a failed outcome. The row with
// an empty code guards against '' matching, since any mark begins with it.
test.each<[string, OnlineOutcome, LocalModuleOutcome | undefined, string]>([
  ['online word holds', online([CODE, CisStatus.INVALID]), good, 'INVALID ONLINE online'],
  [
    'another code unknown online',
    online([CODE, CisStatus.OK], ['x', CisStatus.UNKNOWN]),
    blocked,
    'INVALID OFFLINE module',
  ],
  ['online ran out of time, no module', online([CODE, CisStatus.UNKNOWN]), undefined, 'UNKNOWN OFFLINE -'],
  ['left out online', online(['x', CisStatus.OK]), good, 'UNKNOWN ONLINE online'],
  ['an empty code online', online(['', CisStatus.OK]), good, 'UNKNOWN ONLINE online'],
  ['token refused', failed('Unauthorized'), good, 'DENY_SALE ONLINE -'],
  ['no internet, good code', failed('NoInternetException'), good, 'OK OFFLINE module'],
  ['no internet, blocked code', failed('NoInternetException'), blocked, 'INVALID OFFLINE module'],
  ['no internet, another code', failed('NoInternetException'), module(`${CODE}d`, false), 'UNKNOWN OFFLINE -'],
  ['no internet, module’s login refused', failed('NoInternetException'), refused, 'UNKNOWN OFFLINE -'],
  ['no internet, no module', failed('NoInternetException'), away, 'UNKNOWN OFFLINE -'],
  ['error of the marking system', failed('ChestnyError'), undefined, 'DENY_SALE ONLINE -'],
  ['the same with a module', failed('ChestnyError'), good, 'OK OFFLINE module'],
  ['emergency mode', failed('ChestnyZnakEmergencyModeException'), undefined, 'EMERGENCY_MODE ONLINE -'],
  ['busy', failed('ChestnyZnakNoConnectionException'), undefined, 'UNKNOWN ONLINE -'],
  ['anything else', failed('Unknown'), undefined, 'UNKNOWN ONLINE -'],
])('%s', (_name, onlineOutcome, localModule, expected) => {
  const result = selectResult(MARK, onlineOutcome, localModule);
  // Results of other kinds are shown as "-", which also proves that no request id was borrowed
  // from a check that didn't decide.
  const reqId = result.kind === 'Validated' ? result.reqId : '-';
  expect(`${result.mark.cisStatus.name} ${result.validationType?.name} ${reqId}`).toBe(expected);
  // The caller gets its own mark back, leading separator and tail included, not the shorter code
  // of the answer.
  expect(result.mark.cis).toBe(MARK);
});

// The first mark begins with both codes, of 21 and 22 characters, and the longer must win although
// it comes second in the list. MARK has a separator where the neighbour has "d", so only the
// shorter code fits it.
test('a code that begins like its neighbour gets its own verdict', () => {
  const both = online([CODE, CisStatus.INVALID], [`${CODE}d`, CisStatus.OK]);
  expect(selectResult(`${CODE}d${GS}93dGVz`, both, undefined).mark.cisStatus).toBe(CisStatus.OK);
  expect(selectResult(MARK, both, undefined).mark.cisStatus).toBe(CisStatus.INVALID);
});

// In order: a tail cut off at the separator; a code without separators, which stays whole; a
// carton of 25 characters, which must not be cut like a single pack; and a single pack, reduced to
// its 14 digits and 7 characters of serial. None has a separator in front, for checkMarks removes
// it beforehand.
test.each([
  [`${CODE}${GS}93dGVz`, CODE],
  ['01046000000000172112345678005012345', '01046000000000172112345678005012345'],
  ['0104600000000017211234567', '0104600000000017211234567'],
  ['04600000000017Abc-123AAo8key+', '04600000000017Abc-123'],
])('the local module is asked about the item of %s', (mark, item) => {
  expect(markingCodeToIdentityCode(mark)).toBe(item);
});
