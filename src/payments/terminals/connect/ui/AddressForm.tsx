/*
 * Asks for a terminal's address and port and passes them on only when the schema accepts them.
 * Enter in the form and `submit()` on the ref end in the same handler, so a parent can submit from
 * outside without going round the checks.
 */
import { yupResolver } from '@hookform/resolvers/yup';
import { type Ref, useImperativeHandle } from 'react';
import { useForm } from 'react-hook-form';
import { Flex } from '#ui-kit/index.ts';
import { type ConnectPinpadFormData, connectPinpadFormSchema } from '../address-form.ts';
import { AddressField } from './AddressField.tsx';

type Props = {
  ref: Ref<{ submit(): void }>;
  vendor: string;
  /** Offered first. */
  address: ConnectPinpadFormData;
  onSubmit: (address: ConnectPinpadFormData) => void;
};

/** Where the terminal's service answers. */
export function AddressForm({ ref, vendor, address, onSubmit }: Props) {
  // The default values are taken at the first render; another `address` given later doesn't refill
  // the fields. Errors appear on leaving a field, not while it is being typed.
  const { control, handleSubmit } = useForm({
    resolver: yupResolver(connectPinpadFormSchema),
    mode: 'onBlur',
    reValidateMode: 'onBlur',
    defaultValues: address,
  });
  const submit = handleSubmit(onSubmit);
  useImperativeHandle(ref, () => ({ submit: () => void submit() }));
  return (
    <form onSubmit={submit}>
      <Flex gap={16}>
        <AddressField control={control} name="ipAddress" testId={`ip-${vendor}`} isFirst />
        <AddressField control={control} name="port" testId={`port-${vendor}`} />
      </Flex>
      {/* Enter submits a form of several fields only where it has such a button. */}
      <button type="submit" hidden />
    </form>
  );
}
