/*
 * Lists the steps to take on the terminal, then asks for the register's name and the terminal's
 * address. Both start from what the store holds, pass through the yup schema on submit and go back
 * into the store. The submit callback carries no values, so the store is the way by which they
 * leave this form.
 */
import { yupResolver } from '@hookform/resolvers/yup';
import type { ReactNode } from 'react';
import { useForm, useWatch } from 'react-hook-form';
import { object, string } from 'yup';
import { Button, Flex, Text } from '#ui-kit/index.ts';
import { ipAddress } from '../address-form.ts';
import { pinpadStore } from '../store.ts';
import { pinpadTxt } from '../texts.ts';
import { AddressField } from './AddressField.tsx';

/**
 * The order matters: the form puts the typed name behind the item at index 5, the find-and-confirm
 * step, so inserting a line before it shifts the name to the wrong step. The texts also serve as
 * React keys and must differ.
 */
const INSTRUCTION_LIST = [
  pinpadTxt('connect-pinpad-form.instruction-list.name-pinpad'),
  pinpadTxt('connect-pinpad-form.instruction-kaspi-network'),
  pinpadTxt('connect-pinpad-form.kaspi-terminal-settings-instruction'),
  pinpadTxt('pinpad-connect-form.select-about-device'),
  pinpadTxt('pinpad-connect-form.instruction-find-ip-address'),
  pinpadTxt('connect-pinpad-form.instruction-find-and-confirm'),
  pinpadTxt('connect-pinpad-form.disconnection-instruction'),
];

const schema = object({
  ipAddress,
  kassaName: string().trim().required(pinpadTxt('connect-pinpad-form.kassa-name-required')),
});

const TextItem = ({ children }: { children: ReactNode }) => (
  <li>
    <Text variant="body-s">{children}</Text>
  </li>
);
/** What the cashier has to find on the terminal. */
const TextItemValue = ({ children }: { children: ReactNode }) => (
  <strong style={{ whiteSpace: 'nowrap' }}>{children}</strong>
);

/** The address of a Kaspi terminal, and the name under which it will know this register. */
export function KaspiAddressForm({ onSubmit }: { onSubmit: () => void }) {
  // Read once without subscribing, as starting values; empty strings keep the inputs controlled
  // from the first render.
  const { ipAddress = '', kassaName = '' } = pinpadStore.state;
  const { control, handleSubmit } = useForm({
    resolver: yupResolver(schema),
    mode: 'onBlur',
    reValidateMode: 'onBlur',
    defaultValues: { ipAddress, kassaName },
  });
  const name = useWatch({ control, name: 'kassaName' });
  // Runs after validation has passed, so the name arrives here trimmed, and one of blanks alone
  // has been rejected.
  const submit = handleSubmit((typed) => {
    // Both values must be in the store before onSubmit, which starts the search without passing
    // them.
    pinpadStore.setIpAddress(typed.ipAddress);
    pinpadStore.setKassaName(typed.kassaName);
    onSubmit();
  });
  return (
    <form onSubmit={submit}>
      <Flex direction="column" gap={16} alignItems="flex-start">
        <ol>
          {INSTRUCTION_LIST.map((text, index) => (
            <TextItem key={text}>
              {text} {index === 5 && <TextItemValue>{name}</TextItemValue>}
            </TextItem>
          ))}
        </ol>
        <Flex gap={16}>
          <AddressField control={control} name="kassaName" testId="kassa-name" isFirst />
          <AddressField control={control} name="ipAddress" testId="ip-kaspi" />
        </Flex>
        <Button type="submit" tabIndex={0} testId="find-kaspi">
          {pinpadTxt('connect-pinpad-modal.find-button')}
        </Button>
      </Flex>
    </form>
  );
}
