/*
 * Lets the cashier choose whether the electronic receipt goes nowhere, to a phone or to an email,
 * and enter the contact. The state and its checks come from `useEcheque` through the props; this
 * component adds the movement of the focus. Choosing a contact tab leads into the field, and
 * `onDone` hands the keyboard on once nothing is left to enter.
 */
import type { KeyboardEvent } from 'react';
import { flushSync } from 'react-dom';
import { Flex, Switch, Text } from '#ui-kit/index.ts';
import type { EchequeTab } from '../model/echeque.ts';
import type { useEcheque } from '../steps/index.ts';
import { paymentTxt } from '../texts.ts';
import styles from './ElectronicCheque.module.css';
import { Radio } from './Radio.tsx';

/**
 * `as const` keeps the labels literal, so that the text keys built from them below can be checked,
 * while `satisfies` makes sure that each `tab` is a real `EchequeTab`.
 */
const TABS = [
  { id: 'r1', tab: 'NOT_SEND', testId: 'echeque-tab-notsend', label: 'not-send-radio-button-label' },
  { id: 'r2', tab: 'PHONE', testId: 'echeque-tab-phone', label: 'phone-radio-button-label' },
  { id: 'r3', tab: 'EMAIL', testId: 'echeque-tab-email', label: 'email-radio-button' },
] as const satisfies readonly { tab: EchequeTab; [name: string]: string }[];

/**
 * An optional plus, then digits only: `+99890` matches, `99-890` doesn't.
 */
const TELEPHONE = { type: 'tel', pattern: '\\+?[0-9]*' } as const;

/** The field opens at the end of a list that may be longer than the screen. */
const showWhole = (element: HTMLElement | null) => element?.scrollIntoView({ block: 'nearest' });

/** `onDone`: there is nothing more to say here, and the next key belongs to the payment. */
export function ElectronicCheque({ onDone, ...props }: ReturnType<typeof useEcheque> & { onDone: () => void }) {
  const { echequeEnabled, tab, tabIndexes, target, targetTitle, print, error, errorVisible, contactField } = props;
  // An early return is fine here because the component calls no hooks of its own; one added later
  // must stand above it.
  if (!echequeEnabled) return null;

  function choose(next: EchequeTab) {
    // The contact field isn't in the document while `NOT_SEND` is chosen. Rendering synchronously
    // fills its ref before the next lines; with an ordinary update the ref would still be null and
    // the focus would be lost.
    flushSync(() => props.setTab(next));
    if (next === 'NOT_SEND') onDone();
    else contactField.current?.focus();
  }
  // Serves both the tab group and the contact field. Enter moves on only when `error` is null;
  // otherwise the blur handler runs although the focus stays. `preventDefault` keeps the key from
  // its usual action, such as submitting a form around it.
  function leaveOnEnter(event: KeyboardEvent) {
    if (event.key !== 'Enter') return;
    event.preventDefault();
    // A contact that can't be is retyped where it stands.
    if (error === null) onDone();
    else props.handleInputBlur();
  }
  const title = paymentTxt('electronic-cheque.heading');
  return (
    <Flex as="section" direction="column" gap={8}>
      <Text variant="header3">{title}</Text>
      <div
        role="radiogroup"
        aria-label={title}
        data-test="electronic-cheque"
        tabIndex={tabIndexes[0]}
        className={styles.tabs}
        onKeyDown={(event) => {
          props.handleKeyDown(event);
          // Sees the `error` of the current render, even if the handler before it has just set new
          // state.
          leaveOnEnter(event);
        }}
      >
        {TABS.map(({ label, tab: own, ...radio }) => (
          <Radio
            key={own}
            {...radio}
            label={paymentTxt(`electronic-cheque.${label}`)}
            active={own === tab}
            onChange={() => choose(own)}
          />
        ))}
      </div>
      {tab !== 'NOT_SEND' && (
        <div className={styles.contact} ref={showWhole}>
          <label className={styles.field}>
            <Text variant="caption-s">{targetTitle}</Text>
            <input
              ref={contactField}
              data-test="echeque-input"
              maxLength={64}
              tabIndex={tabIndexes[1]}
              className={props.inputClass}
              aria-invalid={(errorVisible && error !== null) || undefined}
              value={target}
              onChange={props.targetInputChanged}
              onKeyDown={leaveOnEnter}
              onBlur={props.handleInputBlur}
              {...(tab === 'PHONE' ? TELEPHONE : { type: 'text' })}
            />
          </label>
          {errorVisible && error && (
            <Text variant="caption-s" role="alert" className={styles.error} dataTestId="echeque-error">
              {error}
            </Text>
          )}
          {props.isPaperOptional && (
            <Switch dataTestId="print-cheque-input" tabIndex={tabIndexes[1]} checked={print} onChange={props.setPrint}>
              {paymentTxt('electronic-cheque.print-paper-cheque-toggle-label')}
            </Switch>
          )}
        </div>
      )}
    </Flex>
  );
}
