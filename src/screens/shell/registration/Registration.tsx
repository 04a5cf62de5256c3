import { useUnit } from 'effector-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { wordsForCashier } from '#shared/errors/for-cashier.ts';
import { openExternalUrl } from '#shared/run/registry.ts';
import { getCurrentAppLanguage } from '#shared/texts/texts.ts';
import { Button, Checkbox, Input, Link, Notification, Select, Text } from '#ui-kit/index.ts';
import {
  getCountries,
  getOfferUrl,
  PERSONAL_DATA_CONSENT_URL,
  requiresExplicitConsent,
  THIRD_PARTY_DATA_SHARING_CONSENT_URL,
} from './countries.ts';
import * as model from './model.ts';
import styles from './Registration.module.css';
import { registrationTxt } from './texts.ts';

/** The page on which a new shop gets its account. */
export function Registration({ onBack }: { onBack: () => void }) {
  const [failure, setFailure] = useState('');
  const [registered, setRegistered] = useState<string>();
  useEffect(() => {
    const stops = [
      model.submit.watch(() => setFailure('')),
      model.register.failData.watch((reason) => setFailure(wordsForCashier(reason))),
      // The form is empty by then.
      model.register.done.watch(({ params }) => setRegistered(params.email)),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }, []);
  return (
    <main className={styles.page}>
      <div className={styles.card}>
        {registered === undefined ? (
          <Form failure={failure} onBack={onBack} />
        ) : (
          <>
            <Text variant="header1">{registrationTxt('registration.done-title')}</Text>
            <Text dataTestId="registered">{registrationTxt('registration.done-text', { email: registered })}</Text>
            <Button size="big" fullWidth autoFocus onClick={onBack}>
              {registrationTxt('registration.to-login')}
            </Button>
          </>
        )}
      </div>
    </main>
  );
}

function Form({ failure, onBack }: { failure: string; onBack: () => void }) {
  const form = useUnit({
    email: model.$email,
    phone: model.$phone,
    country: model.$country,
    consent: model.$consent,
    errors: model.$errors,
    isConsentMissing: model.$consentError,
    isLoading: model.$loading,
    submit: model.submit,
    changeEmail: model.changeEmailInput,
    changePhone: model.changePhoneInput,
    changeCountry: model.changeCountry,
    changeConsent: model.changeConsent,
  });
  const { errors, country, isLoading } = form;
  const email = useRef<HTMLInputElement>(null);
  const submit = useRef<HTMLButtonElement>(null);
  useEffect(() => email.current?.focus(), []);
  const changeConsent = (isGiven: boolean) => {
    form.changeConsent(isGiven);
    // The next Enter finishes; on the checkbox it would take the consent back.
    if (isGiven) submit.current?.focus();
  };
  return (
    <form className={styles.form} noValidate data-test="registration-form" onSubmit={form.submit}>
      <Text variant="header1">{registrationTxt('registration.title')}</Text>
      <Field id="email" label={registrationTxt('registration.email')} error={errors.email}>
        <Input
          ref={email}
          id="email"
          type="email"
          inputSize="large"
          autoComplete="email"
          isError={errors.email !== null}
          disabled={isLoading}
          value={form.email}
          onChange={form.changeEmail}
        />
      </Field>
      <Field id="phone" label={registrationTxt('registration.phone')} error={errors.phone}>
        <Input
          id="phone"
          type="tel"
          inputSize="large"
          autoComplete="tel"
          isError={errors.phone !== null}
          disabled={isLoading}
          value={form.phone}
          onChange={form.changePhone}
        />
      </Field>
      <Field label={registrationTxt('registration.country')}>
        <Select
          aria-label={registrationTxt('registration.country')}
          fullWidth
          showSearch
          disabled={isLoading}
          dataTestId="registration-country"
          value={country}
          onChange={form.changeCountry}
        >
          {getCountries(getCurrentAppLanguage()).map(({ code, displayedName }) => (
            <Select.Option key={code} value={code}>
              {displayedName}
            </Select.Option>
          ))}
        </Select>
      </Field>
      {requiresExplicitConsent(country) && (
        <div className={styles.field}>
          <Checkbox checked={form.consent} error={form.isConsentMissing} disabled={isLoading} onChange={changeConsent}>
            {registrationTxt('registration.consent')}
          </Checkbox>
          {form.isConsentMissing && <Problem>{registrationTxt('registration.consent-error')}</Problem>}
          <div className={styles.links}>
            <DocumentLink address={PERSONAL_DATA_CONSENT_URL}>
              {registrationTxt('registration.personal-data')}
            </DocumentLink>
            <DocumentLink address={THIRD_PARTY_DATA_SHARING_CONSENT_URL}>
              {registrationTxt('registration.third-parties')}
            </DocumentLink>
          </div>
        </div>
      )}
      {failure !== '' && (
        <div role="alert">
          <Notification type="warning">{failure}</Notification>
        </div>
      )}
      <Button ref={submit} type="submit" size="big" fullWidth loading={isLoading} testId="registration-submit">
        {registrationTxt('registration.submit')}
      </Button>
      <Text variant="caption-s" align="center">
        {registrationTxt('registration.offer-text')}{' '}
        <DocumentLink address={() => getOfferUrl(country)}>{registrationTxt('registration.offer')}</DocumentLink>
      </Text>
      <Button view="transparent-light" size="medium" fullWidth disabled={isLoading} onClick={onBack}>
        {registrationTxt('registration.back')}
      </Button>
    </form>
  );
}

type FieldProps = {
  id?: string;
  label: string;
  error?: Parameters<typeof registrationTxt>[0] | null;
  children: ReactNode;
};

const Field = ({ id, label, error, children }: FieldProps) => (
  <div className={styles.field}>
    <Text as="label" htmlFor={id} variant="body-s">
      {label}
    </Text>
    {children}
    {error && <Problem>{registrationTxt(error)}</Problem>}
  </div>
);

const Problem = ({ children }: { children: string }) => (
  <Text role="alert" variant="caption-s" className={styles.problem}>
    {children}
  </Text>
);

const DocumentLink = ({ address, children }: { address: () => string; children: string }) => (
  <Link className={styles.link} onClick={() => openExternalUrl(address())}>
    {children}
  </Link>
);
