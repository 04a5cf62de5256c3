/*
 * Draws the state of the confirmation store found in the context and passes typing and repeat
 * requests back to it. Nothing here compares the code: `verifyCode` is left to whoever holds the
 * same store.
 */
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import { Button } from '../../button/index.ts';
import { Flex } from '../../flex/index.ts';
import { Input } from '../../input/index.ts';
import { InputGroup } from '../../input-group/index.ts';
import { Notification } from '../../notification/index.ts';
import { Text } from '../../text/index.ts';
import { uikitTxt } from '../texts/uikit-txt.ts';
import { useSMSConfirmation } from './store.ts';

/** Where the cashier types the code that the customer reads out; the window around it confirms. */
export function SMSConfirmation() {
  // Throws when no provider is above. The store's `setCode` and `onRepeatSend` are arrow fields,
  // so they can be handed over as bare handlers without losing `this`.
  const store = useSMSConfirmation();
  // The whole state is selected because the countdown is drawn too: at 60 the repeat button is
  // disabled and names 60 seconds, at 0 it can be pressed.
  const state = useSelector(store, (all) => all);
  const { code, error, errorMessage, messageForCashier, timeForRepeat, isSending } = state;

  return (
    <Flex direction="column" gap={16}>
      {messageForCashier && <Text>{messageForCashier}</Text>}
      {errorMessage && (
        <Notification type="warning" dataTestId="sms-request-error">
          {errorMessage}
        </Notification>
      )}
      <InputGroup
        name="sms-code"
        label={uikitTxt('sms-confirmation.code-label')}
        errorText={error && uikitTxt('sms-confirmation.wrong-code')}
        InputComponent={(field) => (
          <Input
            {...field}
            inputSize="large"
            autoFocus
            autoComplete="off"
            inputMode="numeric"
            dataTestId="sms-code"
            value={code}
            onChange={store.setCode}
            // After a refusal the next code takes its place.
            onKeyDown={({ key, currentTarget }) => key === 'Enter' && currentTarget.select()}
          />
        )}
      />
      <Button
        view="secondary"
        testId="sms-repeat"
        disabled={timeForRepeat > 0}
        loading={isSending}
        onClick={store.onRepeatSend}
      >
        {timeForRepeat > 0
          ? uikitTxt('sms-confirmation.repeat-in', { seconds: timeForRepeat })
          : uikitTxt('sms-confirmation.repeat')}
      </Button>
    </Flex>
  );
}
