/*
 * Answers for the analytics, events, QR and SMS clients without sending a request. The QR class
 * keeps its payment's state in a public field that can change between polls, while both SMS
 * methods share one helper and differ only in the message.
 */
import { sha512 } from '#shared/utils/hash.ts';
import { isMarkedOffline } from '../client.ts';
import { DravikError, ErrorMessage } from '../errors.ts';
import type { QrData, QrState } from './qr.ts';
import type { SmsAnswer } from './sms.ts';

/** What the cashier types in automated runs. */
const CONFIRMATION_CODE = '123456';
const QR_LINK = 'https://qr.payments.example/AS10000000000000000000000000MOCK?type=02&bank=';

/** Sends nothing. */
export class AnalyticsClientMock {
  async send() {}
  async post() {}
}

/** Sends nothing. */
export class EventsClientMock {
  async send() {}
  async sendWithoutProperties() {}
}

/** Shows a code that is paid when the run's driver says so. */
export class QrClientMock {
  /**
   * Read afresh at each requestQrStatus, so a change shows at the next poll; cancelQr leaves it as
   * it is.
   */
  status = 'IN_PROGRESS';

  async requestQr(): Promise<QrData> {
    if (isMarkedOffline()) throw DravikError.fromString(ErrorMessage.NetworkError);
    return { paymentId: '1', data: QR_LINK, acquiringType: 'TINKOFF_PAY' };
  }

  async requestQrStatus(): Promise<QrState> {
    return { externalOperationId: '1', status: this.status };
  }

  async cancelQr() {
    if (isMarkedOffline()) throw DravikError.fromString(ErrorMessage.NetworkExceptionForQrCancel);
  }
}

/**
 * Hands out the digest and not the code, as SmsAnswer asks, so typed input has to be hashed before
 * it is compared.
 */
const confirmation = async (messageForCashier: string): Promise<SmsAnswer> => ({
  verificationCode: await sha512(CONFIRMATION_CODE),
  timeForRepeat: 1,
  messageForCashier,
});

/** Asks for the same code each time. */
export class SmsClientMock {
  verify() {
    // The no-break space makes this text differ from the one below in an exact comparison.
    return confirmation(
      'Введите код, отправленный покупателю, для подтверждения регистрации в\u00a0бонусной программе',
    );
  }

  verifyCounterparty() {
    return confirmation('Введите код, отправленный покупателю, для подтверждения регистрации в бонусной программе');
  }
}
