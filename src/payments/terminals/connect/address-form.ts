import { type InferType, object, string } from 'yup';
import { isValidIp, isValidPort } from '#shared/utils/addresses.ts';
import { pinpadTxt } from './texts.ts';

/** Where the terminal's service answers when it runs on this workstation. */
export const DEFAULT_UNITODI_IP = '127.0.0.1';
export const DEFAULT_UNITODI_PORT = '40101';

// Another language comes with a new start.
export const INCORRECT_FORMAT_MESSAGE = pinpadTxt('pinpad.incorrect-format-message');

export const ipAddress = string()
  .required(pinpadTxt('pinpad.ip-address-required'))
  .test('valid-ip', INCORRECT_FORMAT_MESSAGE, isValidIp);

export const connectPinpadFormSchema = object({
  ipAddress,
  port: string()
    .required(pinpadTxt('pinpad.port-input-placeholder'))
    .test('valid-port', INCORRECT_FORMAT_MESSAGE, isValidPort),
});
export type ConnectPinpadFormData = InferType<typeof connectPinpadFormSchema>;
