/*
 * Holds the state of the form that creates a counterparty. Values start from one set of defaults
 * and pass through a yup schema built from the required fields; what the schema returns is what
 * onSubmit gets. Meanwhile an effect tells the parent whether confirming makes sense.
 */
import { yupResolver } from '@hookform/resolvers/yup';
import { type SyntheticEvent, useEffect, useMemo, useRef, useState } from 'react';
import { type Path, type Resolver, useForm } from 'react-hook-form';
import { flattenObject } from '#shared/utils/objects.ts';
import { getCounterpartySchema } from './schema.ts';
import {
  type CounterpartyFormState,
  type CounterpartyFormValues,
  getFormDefaults,
  isIdentityExists,
  type RequiredFields,
} from './values.ts';

export type CounterpartyFormOptions = {
  requiredFields: RequiredFields;
  /** Gets the values as the service writes them. */
  onSubmit: (values: CounterpartyFormValues) => unknown;
  onStateChange?: (state: CounterpartyFormState) => void;
};

export function useCounterpartyForm({ requiredFields, onSubmit, onStateChange }: CounterpartyFormOptions) {
  // The function itself is passed, so it runs on the first render only: the uuid stays the same,
  // and isDirty has fixed values to compare with.
  const [defaultValues] = useState(getFormDefaults);
  const resolver = useMemo(
    () => yupResolver(getCounterpartySchema(requiredFields)) as unknown as Resolver<CounterpartyFormValues>,
    [requiredFields],
  );
  const { setValue, ...form } = useForm<CounterpartyFormValues>({ mode: 'onTouched', defaultValues, resolver });
  const { isDirty, isValid } = form.formState;

  const isFirst = useRef(true);
  // biome-ignore lint/correctness/useExhaustiveDependencies: only these two are worth a report
  useEffect(() => {
    // The first run follows mounting, when nothing has changed yet, so it isn't reported.
    if (!isFirst.current) {
      onStateChange?.({ isConfirmEnabled: isDirty && isIdentityExists(form.getValues()), isValid });
    }
    isFirst.current = false;
  }, [isDirty, isValid]);

  async function handleSubmit(event?: SyntheticEvent): Promise<void> {
    event?.preventDefault();
    // Trims before validation, so the schema and the fields both see ' Ann ' as 'Ann'.
    for (const [path, value] of Object.entries(flattenObject(form.getValues()))) {
      if (typeof value === 'string') setValue(path as Path<CounterpartyFormValues>, value.trim());
    }
    await form.handleSubmit(onSubmit)(event);
  }
  return { ...form, handleSubmit };
}
