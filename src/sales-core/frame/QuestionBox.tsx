/*
 * Picks from the waiting questions what to show now, and draws a single question as a dialog. A
 * choice is answered with true, false or undefined for putting it off, a sum with kopecks or
 * undefined. Other windows can use the question dialog directly, without the store.
 */
import { useEffect, useState } from 'react';
import { kopecks } from '#shared/domain/money.ts';
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import { receiveOwn } from '#shared/page/scanner.ts';
import { Button, Dialog, NumberInput } from '#ui-kit/index.ts';
import { type Asked, questionStore } from '../ask-cashier.ts';
import styles from './QuestionBox.module.css';
import { QuestionList } from './QuestionList.tsx';

/** The question whose turn it is, or all that could wait. */
export function QuestionBox() {
  const asked = useSelector(questionStore, (state) => state.asked);
  const listed = asked.filter((one) => one.kind === 'choice' && one.question.isListed);
  // An unlisted question goes before listed ones, even if it came later. With listed A and C and
  // unlisted B, B is shown first, then A and C together; a listed question left alone gets an
  // ordinary window.
  const next = asked.find((one) => !listed.includes(one)) ?? asked[0];
  if (!next) return null;
  return next.question.isListed && listed.length > 1 ? (
    <QuestionList asked={listed} />
  ) : (
    <QuestionWindow key={next.id} {...next} />
  );
}

export function QuestionWindow({ question, ...asked }: Asked) {
  const { title, text, yes, no, details, mustBeAnswered, isMoneyOut } = question;
  // A sum is typed first.
  const usual = asked.kind === 'sum' ? undefined : no ? question.usual : 'yes';
  const [sum, setSum] = useState(0);
  // A choice with a no but no usual answer: neither button takes the focus and both look
  // secondary, so that the cashier has to decide.
  const isOpen = asked.kind === 'choice' && usual === undefined;
  // With a least of 1 kopeck an untouched field, which is 0, is too little; without a least 0 is
  // accepted.
  const isTooLittle = asked.kind === 'sum' && sum < (question.least ?? 0);
  // The window behind it would take a scan, and may be what is asked about. The screen that sells says that it has to wait.
  useEffect(() => receiveOwn(async () => false), []);

  function agree() {
    // Enter in the sum field comes here past the disabled button.
    if (isTooLittle) return;
    if (asked.kind === 'sum') asked.answer(kopecks(sum));
    else asked.answer(true);
  }
  return (
    <Dialog
      open
      title={title}
      okText={yes}
      okButtonProps={{
        view: usual === 'no' ? 'primary-danger' : isOpen ? 'secondary' : 'primary',
        autoFocus: usual === 'yes',
        disabled: isTooLittle,
      }}
      onOk={agree}
      closable={!mustBeAnswered}
      isMoneyOut={isMoneyOut}
      autoFocusable={asked.kind === 'sum'}
      onCancel={mustBeAnswered ? undefined : () => asked.answer(undefined)}
      cancelButton={
        no &&
        asked.kind === 'choice' && (
          <Button size="medium" view="secondary" autoFocus={usual === 'no'} onClick={() => asked.answer(false)}>
            {no}
          </Button>
        )
      }
    >
      <div className={styles.text}>{text}</div>
      {details && <pre className={styles.details}>{details}</pre>}
      {asked.kind === 'sum' && (
        <div className={styles.sum}>
          <NumberInput.Price
            autoFocus
            emptyZero
            placeholder="0"
            inputSize="large"
            dataTestId="asked-sum"
            aria-label={title}
            value={sum}
            onChange={setSum}
            onKeyDown={({ key }) => key === 'Enter' && agree()}
          />
        </div>
      )}
    </Dialog>
  );
}
