import { useEffect } from 'react';
import { receiveOwn } from '#shared/page/scanner.ts';
import { Button, Dialog } from '#ui-kit/index.ts';
import type { Asked, Question } from '../ask-cashier.ts';
import { coreTxt } from '../texts/core-txt.ts';
import styles from './QuestionList.module.css';

/** Its no is an answer, and doesn't only put it off. */
const isChoice = ({ mustBeAnswered, usual }: Question) => !mustBeAnswered && !usual;

function Row({ question, answer }: Extract<Asked, { kind: 'choice' }>) {
  const { title, text, details, yes, no } = question;
  return (
    <li className={styles.row}>
      <div className={styles.title}>{title}</div>
      <div>{text}</div>
      <div className={styles.answers}>
        {details && (
          <details>
            <summary>{coreTxt('list.details')}</summary>
            <pre className={styles.details}>{details}</pre>
          </details>
        )}
        {isChoice(question) && (
          <Button size="small" view="secondary" onClick={() => answer(false)}>
            {no}
          </Button>
        )}
        <Button size="small" view="secondary" onClick={() => answer(true)}>
          {yes}
        </Button>
      </div>
    </li>
  );
}

/** What could wait until nobody stands at the till, in one window. What stays there comes again when the shift ends. */
export function QuestionList({ asked }: { asked: readonly Asked[] }) {
  const choices = asked.filter((one) => one.kind === 'choice');
  useEffect(() => receiveOwn(async () => false), []);

  function leave() {
    for (const { question, answer } of choices) answer(question.no && !isChoice(question) ? false : undefined);
  }
  // Whoever leaves such a question doesn't end the shift.
  const staying = choices.find(({ question }) => question.usual === 'no')?.question.no;
  return (
    <Dialog
      open
      title={coreTxt('list.title')}
      okText={staying ?? coreTxt('list.later')}
      okButtonProps={{ view: 'secondary' }}
      onOk={leave}
      closable={false}
    >
      <ul className={styles.list}>
        {choices.map((one) => (
          <Row key={one.id} {...one} />
        ))}
      </ul>
    </Dialog>
  );
}
