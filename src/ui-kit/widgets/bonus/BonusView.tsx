/*
 * Draws the window where a purchase either earns points or is paid with some, and where the
 * spending is then confirmed. The component keeps no state of its own: `useBonusView` supplies the
 * state and the handlers, and the markup follows them. The window's button and the form's submit
 * both lead to `view.submit`, so a press and Enter take the same path. While `isConfirming`, the
 * radio buttons give way to the number of points to be spent, and the SMS check joins them if
 * `needVerification` is set.
 */
import { useQuestionShown } from '#shared/page/meant-presses.ts';
import { RadioButton, RadioGroup } from '../../legacy/components/RadioButton.tsx';
import { Lightbox } from '../../legacy/dialogs/index.ts';
import { IconButton } from '../../legacy/primitives/index.ts';
import { Notification } from '../../notification/index.ts';
import { SMSConfirmation } from '../sms-confirmation/index.ts';
import { uikitTxt } from '../texts/uikit-txt.ts';
import { BonusTextWithEdit } from './BonusTextWithEdit.tsx';
import styles from './BonusView.module.css';
import { BonusInfo, BonusText, CounterpartyInfo, Preloader, Total } from './parts.tsx';
import type { TransactionKind } from './store.ts';
import { type BonusViewProps, useBonusView } from './use-bonus-view.ts';

/** Whether the purchase earns points or is paid with some. */
export function BonusView(props: BonusViewProps) {
  // `bonus.price` may already hold a discount while points are earned, so `Total` gets `subAmount`
  // as its price in that case, to match its label.
  const { bonus, needVerification, counterparty } = props;
  const view = useBonusView(props);
  const { state, isConfirming } = view;
  // `maxBonusToSpend` is missing from the store's start state. As 0 it hides the edit button and
  // makes the points read as unavailable.
  const { currentTransaction, newBonusToSpend, maxBonusToSpend = 0, isEdited, error } = state;
  // Points stand beside the chosen option only. During `isTransactionRecalc` the spending part is
  // unmounted, so an open number field loses what it held and starts again from `newBonusToSpend`.
  const isSpending = currentTransaction === 'SPEND';
  useQuestionShown({ step: isConfirming });
  // The shared `name` makes the two radios one group, in which the arrow keys move the choice.
  const option = (transaction: TransactionKind) => ({
    id: `bonus-${transaction.toLowerCase()}`,
    name: 'bonus-transaction',
    checked: currentTransaction === transaction,
    autoFocus: currentTransaction === transaction,
    onChange: () => view.choose(transaction),
  });
  // The `early` input near the end of the form collects what is typed before the number field
  // exists. `BonusTextWithEdit` inserts that text once its field is mounted, then empties it
  // through `typeEarly('')`, or the same digits would be inserted again the next time. The hidden
  // submit input gives the form a default button, which browsers require for Enter to submit a
  // form with several text fields.
  return (
    <Lightbox
      id="bonus-view"
      data-test="bonus-view"
      title={state.title}
      actionButton={<IconButton icon="arrowLeft" title="Escape" onClick={view.goBack} />}
      onClose={view.goBack}
      textButton={state.textBtn}
      onConfirm={view.submit}
      confirmIsDisabled={view.isDisabled}
      confirmDataTest="bonus-submit"
    >
      <form noValidate className={styles.form} onSubmit={view.submit}>
        <div className={styles.buyer}>
          <CounterpartyInfo counterparty={counterparty} />
          {bonus.balance !== undefined && (
            <BonusInfo countBonus={bonus.balance} label={uikitTxt('bonus-view.balance')} />
          )}
        </div>
        {error && <Notification type="warning">{error}</Notification>}
        {isConfirming ? (
          <div className={styles.spent}>
            <BonusText transaction="SPEND" bonuses={newBonusToSpend} />
          </div>
        ) : (
          <RadioGroup>
            <div className={styles.choice}>
              <span className={styles.option}>
                <RadioButton {...option('EARN')} label={uikitTxt('bonus-view.earn-option')} />
              </span>
              <span className={styles.points}>
                {!isSpending && <BonusText transaction="EARN" bonuses={state.bonusToEarn} />}
              </span>
              <span className={styles.option}>
                <RadioButton {...option('SPEND')} label={uikitTxt('bonus-view.spend-option')} />
              </span>
              <span className={styles.points}>
                {isSpending && !state.isTransactionRecalc && (
                  <BonusTextWithEdit
                    transaction="SPEND"
                    maxBonuses={maxBonusToSpend}
                    bonuses={newBonusToSpend}
                    isEdited={isEdited}
                    canEdit={maxBonusToSpend > 0}
                    handleEdit={view.startEditing}
                    early={view.early}
                    onEarlyTaken={() => view.typeEarly('')}
                    onChange={view.type}
                    onRecalc={view.askFor}
                  />
                )}
              </span>
            </div>
          </RadioGroup>
        )}
        <Total
          transaction={currentTransaction}
          price={currentTransaction === 'EARN' ? bonus.subAmount : bonus.price}
          subAmount={bonus.subAmount}
        />
        {isConfirming && needVerification && <SMSConfirmation />}
        {view.isCounting && <Preloader />}
        <input
          ref={view.earlyField}
          value={view.early}
          tabIndex={-1}
          autoComplete="off"
          aria-hidden="true"
          className={styles.early}
          onChange={({ target }) => view.typeEarly(target.value)}
        />
        <input type="submit" hidden />
      </form>
    </Lightbox>
  );
}
