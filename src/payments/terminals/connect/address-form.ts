/*
 * Holds the rules for a terminal's address and port as the cashier types them. The form's type is
 * inferred from the schema, so the two can't drift apart.
 */
import { type InferType, object, string } from 'yup';
import { isValidIp, isValidPort } from '#shared/utils/addresses.ts';
import { pinpadTxt } from './texts.ts';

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
