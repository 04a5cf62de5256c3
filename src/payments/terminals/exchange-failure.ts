import { unknownCertificateOf, wasNeverSent } from '#shell/http.ts';
import { asRefusal } from './contract.ts';
import { pinpadDeviceTxt } from './texts.ts';

/** A failed exchange, for the cashier. When the request never left, no money has moved; else nobody knows. */
export const inCashiersWords = (failure: unknown, Failure: new (text: string) => Error) =>
  wasNeverSent(failure)
    ? asRefusal(
        new Failure(
          pinpadDeviceTxt(
            unknownCertificateOf(failure) ? 'pinpad.unknown-certificate' : 'pinpad.unreachable-error-text',
          ),
        ),
      )
    : new Failure(pinpadDeviceTxt('pinpad.unitodi-offline-error-text'));
