/*
 * Asks for the IP address and port of the terminal's service and hands them on once the schema
 * accepts them. The form can be submitted with Enter or from outside through the ref, and both
 * ways run the same validation.
 */
import { yupResolver } from '@hookform/resolvers/yup';
import { type Ref, useImperativeHandle } from 'react';
import { useForm } from 'react-hook-form';
import { Flex } from '#ui-kit/index.ts';
import {
  type ConnectPinpadFormData,
  connectPinpadFormSchema,
  DEFAULT_UNITODI_IP,
  DEFAULT_UNITODI_PORT,
} from '../address-form.ts';
import { AddressField } from './AddressField.tsx';

type Props = {
  /**
   * Lets a button outside the form, such as a modal's, submit it.
   */
  ref: Ref<{ submit(): void }>;
  /** Where it was sought before. */
  address?: ConnectPinpadFormData;
  onSubmit: (address: ConnectPinpadFormData) => void;
};

const USUAL: ConnectPinpadFormData = { ipAddress: DEFAULT_UNITODI_IP, port: DEFAULT_UNITODI_PORT };

/** Where the terminal's service answers. */
export function UnitodiAddressForm({ ref, address = USUAL, onSubmit }: Props) {
  // The address counts on mounting; a later change of the prop doesn't overwrite what was typed.
  const { control, handleSubmit } = useForm({
    resolver: yupResolver(connectPinpadFormSchema),
    mode: 'onBlur',
    reValidateMode: 'onBlur',
    defaultValues: address,
  });
  const submit = handleSubmit(onSubmit);
  // Without a dependency list the handle is renewed on each render, so it calls the current
  // onSubmit.
  useImperativeHandle(ref, () => ({ submit: () => void submit() }));
  return (
    <form onSubmit={submit}>
      <Flex gap={16}>
        <AddressField control={control} name="ipAddress" testId="ip-unitodi" isFirst />
        <AddressField control={control} name="port" testId="port-unitodi" />
      </Flex>
      {/* Enter submits a form of several fields only where it has such a button. */}
      <button type="submit" hidden />
    </form>
  );
}
