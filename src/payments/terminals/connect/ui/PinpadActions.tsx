/*
 * Shows the connected terminal with its address and numbers, and a button for each question it can
 * be asked, for reconnecting and for disconnecting. Questions and reconnecting go through one
 * shared running state, which names the action under way, puts the loader on its button and turns
 * further clicks away until the promise settles. Disconnecting goes through its own confirmation
 * and doesn't wait for that state.
 */
import { useState } from 'react';
import { Button, Flex, showAlert, Text } from '#ui-kit/index.ts';
import type { PinpadQuestion, PinpadRecord } from '../../contract.ts';
import { findVendor } from '../../page/vendors.ts';
import { pinpadTxt } from '../texts.ts';
import { ConfirmationDisconnectPinpad } from './ConfirmationDisconnectPinpad.tsx';
import { PinpadNumbers } from './PinpadNumbers.tsx';
import { ReplaceProgram } from './ReplaceProgram.tsx';

/**
 * The part of the props that PinpadSettings takes from its own caller and hands on unchanged; the
 * record and the reconnecting are added there.
 */
export type PinpadActionsProps = {
  /** What this terminal can be asked. */
  questions: readonly PinpadQuestion[];
  /** Settles once the cashier has seen the answer. */
  onAsk: (question: PinpadQuestion) => Promise<unknown>;
  /** Does it, and tells of a failure until the next attempt. */
  attempt: (work: () => Promise<unknown>) => Promise<unknown>;
  onDisconnect: () => void;
};

/** The connected terminal and what can be done with it. */
export function PinpadActions({
  pinpad,
  questions,
  onAsk,
  attempt,
  onReconnect,
  onDisconnect,
}: PinpadActionsProps & { pinpad: PinpadRecord; onReconnect: () => Promise<unknown> }) {
  const { vendor, connection, device } = pinpad;
  const address = connection ? `${connection.ipAddress}:${connection.port}` : findVendor(vendor)?.address?.();
  const [running, setRunning] = useState<PinpadQuestion | 'reconnect'>();
  /** The terminal does one thing at a time. */
  const run = (name: typeof running, work: () => Promise<unknown>) => () => {
    // Builds a click handler rather than running the work at once; a click during another action
    // does nothing.
    if (running) return;
    setRunning(name);
    // Cleared on failure as well as on success, or one failed action would block the buttons for
    // good.
    void work().finally(() => setRunning(undefined));
  };
  const reconnect = () =>
    attempt(async () => {
      // A rejection here skips the success alert and reaches attempt, which tells the cashier of
      // it.
      await onReconnect();
      showAlert({ type: 'success', duration: 5000, content: pinpadTxt('pinpad.reconnected') });
    });
  return (
    <Flex direction="column" gap={16} alignItems="flex-start">
      <Text dataTestId="pinpad-connected">
        {pinpadTxt('pinpad.connected', { name: findVendor(vendor)?.title ?? vendor })}
      </Text>
      {address && <Text dataTestId="pinpad-address">{pinpadTxt('pinpad.address', { address })}</Text>}
      {device.terminalId && <PinpadNumbers {...device} />}
      <Flex gap={12} wrap>
        {questions.map((question) => (
          <Button
            key={question}
            view="secondary"
            tabIndex={0}
            loading={question === running}
            testId={`pinpad-${question}`}
            onClick={run(question, () => onAsk(question))}
          >
            {pinpadTxt(`pinpad.${question}-button`)}
          </Button>
        ))}
        <Button
          view="secondary"
          tabIndex={0}
          testId="reconnect-pinpad"
          loading={running === 'reconnect'}
          onClick={run('reconnect', reconnect)}
        >
          {pinpadTxt('pinpad.reconnect-button')}
        </Button>
      </Flex>
      {findVendor(vendor)?.hasProgram && <ReplaceProgram />}
      <ConfirmationDisconnectPinpad id="settings" onConfirm={onDisconnect} />
    </Flex>
  );
}
