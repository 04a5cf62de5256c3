import { type KeyboardEvent, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { asPrinted } from '#shared/domain/marks/code-text.ts';
import { MARK_EDITOR_ERROR } from '#shared/domain/marks/editor-rules.ts';
import { findScannedPack } from '#shared/domain/marks/scanned-pack.ts';
import { cyrillicToLatin } from '#shared/keyboard/layout.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { useAnswer } from '#shared/page/hooks/use-answer.ts';
import { useLatest } from '#shared/page/hooks/use-latest.ts';
import { receiveScans } from '#shared/page/scanner.ts';
import { Input, Text } from '#ui-kit/index.ts';
import type { CheckedMark } from '../../marks-check/status.ts';
import { marksTxt } from '../../texts.ts';
import { type Judgement, judgeMark, type MarkRules } from '../judge-mark.ts';
import { ErrorLabel } from './ErrorLabel.tsx';
import { Marks } from './Marks.tsx';
import styles from './MarksEditor.module.css';
import { MarksQuantity } from './MarksQuantity.tsx';
import { MarksTableWrapper } from './MarksTable.tsx';
import { OtpCounter } from './OtpCounter.tsx';
import { lockWeight, unlockWeight } from './weighed/add-weight.ts';

export type MarksEditorProps = MarkRules & {
  /** A position without a code can't be saved. */
  zeroMarksAdded?: boolean;
  /** The codes that are entered, with what is known of their checks. */
  marks?: readonly CheckedMark[];
  /** The one of them that the editor opens on. */
  lookedFor?: string;
  /** The codes that the receipt holds already; else those that the editor begins with. */
  marksInPosition?: ReadonlySet<string>;
  isFfdV120?: boolean;
  /** The register can print a part of a pack. */
  partialDisposalEnabled?: boolean;
  otpCounterInitialValue?: number;
  /** How many pieces may still be sold, or come back, by the code of an opened pack; nothing when nobody knows. */
  leftByCode?: (code: string) => Promise<number | undefined>;
  allowDeleteReceiptPositions?: boolean;
  tableView?: boolean;
  onChange?: (marks: readonly CheckedMark[]) => void;
  onPartialQtyChange?: (quantity: number | undefined) => void;
  onAddMark?: () => void;
  /** Enter, with nothing typed. */
  onSubmit?: () => void;
  onFocus?: () => void;
  onBlur?: () => void;
  /** Why an entered code can't stay, where that has to be looked up: it is another product's. */
  refusalOf?: (code: string) => Promise<string | undefined>;
  /** Takes a scan that is none of this product's; true when it has. */
  onOtherScan?: (code: string, entered: readonly string[]) => false | Promise<boolean>;
};

const NONE: readonly CheckedMark[] = [];

/** The marking codes of one position: scanned, typed, taken out. */
export function MarksEditor(props: MarksEditorProps) {
  const { marks = NONE, isFfdV120 = false, refund = false, allowDeleteReceiptPositions = true, packs } = props;
  const [text, setText] = useState('');
  const [judgement, setJudgement] = useState<Partial<Judgement> & { isListed?: boolean }>();
  const [first] = useState(() => new Set(marks.map(({ value }) => value)));
  const field = useRef<HTMLInputElement>(null);
  const editor = useRef<HTMLDivElement>(null);
  const codes = marks.map(({ value }) => value);

  const removeButtons = () => editor.current?.querySelectorAll<HTMLElement>('[data-test=mark-code-clear]');

  // biome-ignore lint/correctness/useExhaustiveDependencies: once
  useEffect(() => {
    const button = removeButtons()?.[codes.indexOf(props.lookedFor ?? '')];
    if (!button) return;
    setJudgement({ isListed: true });
    button.focus();
  }, []);

  function add(typed: string) {
    const code = asPrinted(cyrillicToLatin(typed.trim()));
    const found = judgeMark(code, codes, props);
    // Whoever scans a pack that came here before looks for it among the others. One scanned twice just now stays.
    const button = first.has(code) ? removeButtons()?.[codes.indexOf(code)] : undefined;
    setJudgement(found && { ...found, isListed: button !== undefined });
    if (button) return button.focus();
    if (found && !found.isWarning) {
      // What is scanned or typed next takes its place.
      field.current?.select();
      return;
    }
    setText('');
    props.onChange?.([...marks, { value: code, status: 'INITIAL' }]);
    lockWeight(code, props.uom);
    props.onAddMark?.();
    runInBackground(lookUp(code), 'Код маркировки не сверен с товарами');
  }

  /** Nobody waits for it: a code that can't stay goes out again. */
  async function lookUp(code: string) {
    const refusal = await props.refusalOf?.(code);
    const { codes, remove } = latest.current;
    if (!refusal || !codes.includes(code)) return;
    remove(codes.indexOf(code));
    setJudgement({ text: refusal });
  }

  const latest = useLatest({ add, remove, codes, onOtherScan: props.onOtherScan });
  useEffect(() => {
    const scan = async (code: string) => {
      const { codes, onOtherScan } = latest.current;
      const isOther = onOtherScan?.(code, codes);
      // Others may have come in while it was looked up, and the next at the same moment: it finds this one in its place.
      if (!isOther || !(await isOther)) flushSync(() => latest.current.add(code));
    };
    return receiveScans((code) => runInBackground(scan(code), 'Код маркировки не принят'));
  }, [latest]);

  function remove(index: number) {
    setJudgement(undefined);
    props.onChange?.(marks.toSpliced(index, 1));
    unlockWeight(codes[index] ?? '');
    field.current?.focus();
  }

  function handleKey(event: KeyboardEvent) {
    if (event.key !== 'Enter') return;
    // What is typed is taken first: the next Enter is the window's.
    if (text.trim()) add(text);
    else if (props.onSubmit) props.onSubmit();
    else return;
    event.preventDefault();
  }

  const [pack] = packs ?? [];
  const isDivisible = props.partialDisposal && codes.length === 1 && pack && findScannedPack(props, codes) === pack;
  const isOpened = isDivisible && props.partialDisposalEnabled;
  const left = useAnswer(
    isOpened ? codes[0] : undefined,
    async (code) => props.leftByCode?.(code),
    'Остаток в упаковке неизвестен',
  );
  // Only the number is asked for by now; a scan needs no field.
  const wasOpened = useRef(false);
  useLayoutEffect(() => {
    if (isOpened) editor.current?.querySelector<HTMLElement>('[data-test=otp-counter-input]')?.focus();
    else if (wasOpened.current) field.current?.focus();
    wasOpened.current = Boolean(isOpened);
  }, [isOpened]);

  const list = { marks, isFfdV120, refund, allowDeleteReceiptPositions, onDelete: remove };
  return (
    <div ref={editor} className={styles.editor} data-test="marks-editor">
      <MarksQuantity quantity={codes.length} orderQuantity={props.orderMarksQuantity} />
      <Input
        ref={field}
        inputSize="large"
        autoFocus
        autoComplete="off"
        spellCheck={false}
        dataTestId="mark-input"
        ariaLabel={marksTxt('marks-editor.marking-codes-label')}
        placeholder={marksTxt('marks-editor.hint')}
        isError={judgement?.text !== undefined && !judgement.isWarning}
        value={text}
        onChange={setText}
        onKeyDown={handleKey}
        onFocus={props.onFocus}
        onBlur={props.onBlur}
      />
      <ErrorLabel
        useSharedUi
        value={
          judgement?.text ?? (props.zeroMarksAdded && codes.length === 0 ? MARK_EDITOR_ERROR.ZERO_QUANTITY : undefined)
        }
        warning={judgement?.isWarning}
      />
      {judgement?.isListed && <Text variant="body-s">{marksTxt('marks-editor.listed')}</Text>}
      {codes.length > 0 &&
        (props.tableView ? (
          <MarksTableWrapper {...list} />
        ) : (
          <Marks
            {...list}
            marksInPosition={props.marksInPosition ?? first}
            useSharedUi
            deleteLabel={marksTxt('marks-editor.delete')}
          />
        ))}
      {isOpened && (
        <OtpCounter
          mark={codes[0]!}
          initialQuantity={props.otpCounterInitialValue}
          pack={pack}
          onSubmit={props.onSubmit}
          isOrder={Boolean(props.orderMarksQuantity)}
          allowDeleteReceiptPositions={allowDeleteReceiptPositions}
          onChange={props.onPartialQtyChange}
          refund={refund}
          left={left}
        />
      )}
      {isDivisible && !isOpened && !refund && <Text variant="body-s">{marksTxt('marks-editor.only-whole')}</Text>}
    </div>
  );
}
