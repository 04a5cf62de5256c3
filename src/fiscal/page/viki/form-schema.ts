/*
 * Trims and checks what was typed into the search form, before any search is made.
 */
import { isValidIp, isValidPort } from '#shared/utils/addresses.ts';
import { vikiTxt } from './texts.ts';

export interface SearchAddress {
  address: string;
  port: string;
}

/** The values without the spaces around them, and what is wrong with each. */
export function vikiConnectKktFormSchema(typed: SearchAddress): {
  values: SearchAddress;
  errors: Partial<SearchAddress>;
} {
  const values = { address: typed.address.trim(), port: typed.port.trim() };
  // Spaces alone are trimmed to nothing and get the `missing` text, not the one about the format.
  // A good value gives `undefined`, so `errors` has both keys even when nothing is wrong: test the
  // values, not the keys.
  const check = (value: string, isValid: (value: string) => boolean, missing: string) =>
    value === '' ? missing : isValid(value) ? undefined : vikiTxt('connect-kkt.incorrect-format');
  return {
    values,
    errors: {
      address: check(values.address, isValidIp, vikiTxt('connect-kkt.input-ip-required')),
      port: check(values.port, isValidPort, vikiTxt('connect-kkt.input-port-required')),
    },
  };
}
