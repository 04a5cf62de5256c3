/*
 * Draws the registration of a new shop: a form and, once the account exists, a message with the
 * way to the login. The fields, their errors and the consent live in the model's stores, so they
 * outlast this component; only the refusal text and the registered address are its own state.
 * Submitting fires the model's event, which checks the fields and starts the register effect; the
 * watchers in Registration turn the effect's outcome into a message or the final screen.
 */
import { useUnit } from 'effector-react';
import { useEffect, useRef, useState } from 'react';
import { findCountry } from '#shared/domain/country.ts';
import { wordsForCashier } from '#shared/errors/for-cashier.ts';
import { phoneBeginnings } from '#shared/format/phone.ts';
import { openExternalUrl } from '#shared/run/registry.ts';
import { getCurrentAppLanguage } from '#shared/texts/texts.ts';
import { Button, Checkbox, Input, InputGroup, Link, Notification, Select, Text } from '#ui-kit/index.ts';
import { CardPage } from '#ui-kit/widgets/frames/index.ts';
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
  // Words of the last refusal; an empty string means there is nothing to show. It is kept here and
  // not in Form, beside the watchers that write it.
  const [failure, setFailure] = useState('');
  // Undefined until the registration succeeds; the address then both switches the screen and fills
  // its text.
  const [registered, setRegistered] = useState<string>();
  useEffect(() => {
    // Each submit clears the old refusal first, even one that the checks stop before any request,
    // so a stale message never stands beside new field errors.
    const stops = [
      model.submit.watch(() => setFailure('')),
      model.register.failData.watch((reason) => setFailure(wordsForCashier(reason))),
      // The form is empty by then.
      model.register.done.watch(({ params }) => setRegistered(params.email)),
    ];
    // The model outlives the page, so the watchers must be taken off on unmount; otherwise each
    // visit would add another set.
    return () => {
      for (const stop of stops) stop();
    };
  }, []);
  return (
    <CardPage>
      {registered === undefined ? (
        <Form failure={failure} onBack={onBack} />
      ) : (
        <>
          <Text variant="header1">{registrationTxt('registration.done-title')}</Text>
          <Text dataTestId="registered">{registrationTxt('registration.done-text', { email: registered })}</Text>
          <Button size="medium" fullWidth autoFocus onClick={onBack}>
            {registrationTxt('registration.to-login')}
          </Button>
        </>
      )}
    </CardPage>
  );
}

/**
 * The fields are controlled by the stores. Their change handlers are the model's Input events,
 * which store the text and also clear that field's error. The browser's own validation is off
 * through noValidate, so the messages come from the model alone.
 */
function Form({ failure, onBack }: { failure: string; onBack: () => void }) {
  // useUnit subscribes to the stores and binds the events to the current scope in one call, so the
  // whole form renders again on a change of any of these stores.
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
  // The errors are keys of texts, not texts: they are translated while rendering, where the
  // phone's message also gets the number beginnings of the country chosen now.
  const { errors, country, isLoading } = form;
  const email = useRef<HTMLInputElement>(null);
  // Needed by changeConsent, which sends the focus here.
  const submit = useRef<HTMLButtonElement>(null);
  // A field that was locked has lost the focus: after a refusal too, the next key is expected there.
  useEffect(() => {
    // Runs on mount too, so the form opens with the cursor in the email. When a request starts,
    // isLoading is true and nothing happens; when it ends, the inputs are enabled again and can
    // take the focus.
    if (!isLoading) email.current?.focus();
  }, [isLoading]);
  // Giving the consent moves the focus to the submit button; taking it back leaves the focus on
  // the checkbox. The model drops the consent error in both cases.
  const changeConsent = (isGiven: boolean) => {
    form.changeConsent(isGiven);
    // The next Enter finishes; on the checkbox it would take the consent back.
    if (isGiven) submit.current?.focus();
  };
  return (
    <form className={styles.form} noValidate data-test="registration-form" onSubmit={form.submit}>
      <Text variant="header1">{registrationTxt('registration.title')}</Text>
      <InputGroup
        name="email"
        label={registrationTxt('registration.email')}
        errorText={errors.email && registrationTxt(errors.email)}
        InputComponent={(field) => (
          <Input
            {...field}
            ref={email}
            type="email"
            inputSize="large"
            autoComplete="email"
            disabled={isLoading}
            value={form.email}
            onChange={form.changeEmail}
          />
        )}
      />
      <InputGroup
        name="phone"
        label={registrationTxt('registration.phone')}
        errorText={errors.phone && registrationTxt(errors.phone, { beginnings: phoneBeginnings(findCountry(country)) })}
        InputComponent={(field) => (
          <Input
            {...field}
            type="tel"
            inputSize="large"
            autoComplete="tel"
            disabled={isLoading}
            value={form.phone}
            onChange={form.changePhone}
          />
        )}
      />
      <InputGroup
        name="country"
        label={registrationTxt('registration.country')}
        InputComponent={({ id }) => (
          <Select
            id={id}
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
        )}
      />
      {requiresExplicitConsent(country) && (
        <div>
          <InputGroup
            name="consent"
            errorText={form.isConsentMissing && registrationTxt('registration.consent-error')}
            InputComponent={({ isError }) => (
              <Checkbox checked={form.consent} error={isError} disabled={isLoading} onChange={changeConsent}>
                {registrationTxt('registration.consent')}
              </Checkbox>
            )}
          />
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
      <Button ref={submit} type="submit" size="medium" fullWidth loading={isLoading} testId="registration-submit">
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

/**
 * The address is a function, called only on the click: the sites are then read from the settings
 * of that moment, and the offer is that of the country selected in the form. The document opens
 * through openExternalUrl, not by an href.
 */
const DocumentLink = ({ address, children }: { address: () => string; children: string }) => (
  <Link className={styles.link} onClick={() => openExternalUrl(address())}>
    {children}
  </Link>
);
