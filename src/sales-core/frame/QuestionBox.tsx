import { Button, Dialog } from '#page/bridge/kit.ts';
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import { questionStore } from '../ask-cashier.ts';
import styles from './QuestionBox.module.css';

const HARMLESS = { view: 'primary', autoFocus: true } as const;

/** The oldest question that waits for the cashier. */
export function QuestionBox() {
  const asked = useSelector(questionStore, (state) => state.asked[0]);
  if (!asked) return null;
  const { question, answer } = asked;
  return (
    <Dialog
      open
      title={question.title}
      okText={question.yes}
      okButtonProps={question.isHarmless ? HARMLESS : undefined}
      onOk={() => answer(true)}
      onCancel={() => answer(undefined)}
      cancelButton={
        question.no && (
          <Button size="medium" view="secondary" onClick={() => answer(false)}>
            {question.no}
          </Button>
        )
      }
    >
      {question.text}
      {question.details && <pre className={styles.details}>{question.details}</pre>}
    </Dialog>
  );
}
