/*
 * Two selects, for the printer and the paper, with a test print and, on Windows, a link to the
 * setup instruction. Both values belong to the owner: a choice is only reported, and the select
 * shows it once the new prop comes back. `columnView` stacks the selects and drops the heading and
 * the test button, for a window that brings its own.
 */
import type { PaperSize } from '#shared/domain/context.ts';
import { isSystemRuntime, registry } from '#shared/run/registry.ts';
import { escapeHtml } from '#shared/utils/texts.ts';
import { Button } from '../../button/index.ts';
import { FormInput, Option, Select } from '../../legacy/inputs/index.ts';
import { Flex } from '../../legacy/primitives/index.ts';
import { PrinterSettings } from '../printer-settings/index.ts';
import { TextWithIcon } from '../small/index.ts';
import { uikitTxt } from '../texts/uikit-txt.ts';

/** Prints the test page, and tells of its failure. */
type PrintHtml = (printer: string, html: string, size: PaperSize) => unknown;

type Props = {
  size: PaperSize;
  /**
   * Empty while none is chosen, which also disables the test print.
   */
  printer: string;
  /**
   * May lack `printer`, for one that is not chosen yet or no longer found; a hidden option then
   * carries the value. Names are the React keys, so they must not repeat.
   */
  printerNames: readonly string[];
  onSizeChange: (size: PaperSize) => void;
  onPrinterChange: (printer: string) => void;
} & (
  | { columnView?: false; printHtml: PrintHtml }
  /** One under the other, for a window that has a heading and a button of its own. */
  | { columnView: true; printHtml?: PrintHtml }
);

/** In Russian everywhere. */
const PAPER_LABELS: Record<PaperSize, string> = {
  'big-size': 'Бумага — А4',
  'middle-size': 'Лента — 80мм',
  'small-size': 'Лента — 56мм',
};

/** The printer and the paper for documents. */
export function SizeCheckSelect(props: Props) {
  // Taken apart like this, `printHtml` is no longer tied to `columnView` for the compiler, hence
  // the optional call below. The row view, the only one with the test button, has to be given it
  // by the type.
  const { size, printer, printerNames, onSizeChange, onPrinterChange, printHtml, columnView } = props;
  const selectStyle = { w: columnView ? '100%' : 260 };
  // Prints with the `printer` and `size` the owner passed last, so a choice the owner has not
  // taken over is not tried.
  const printTestPage = () => {
    // The text goes into markup as a string, where a `<` or `&` would otherwise be read as HTML.
    const text = escapeHtml(uikitTxt('size-check-select.test-print-demo-text'));
    printHtml?.(printer, `<!doctype html><meta charset="utf-8"><body class="sheet">${text}</body>`, size);
  };
  // The papers are listed in the order of `PAPER_LABELS`: A4 first, then the wide and the narrow
  // tape. Its Record type makes a new `PaperSize` without a label a compile error.
  return (
    <>
      {!columnView && (
        <TextWithIcon iconName="check" outerCss={{ mb: 16 }}>
          {uikitTxt('size-check-select.receipt-print-format')}
        </TextWithIcon>
      )}
      <Flex direction={columnView ? 'column' : 'row'} backgroundColor="transparent" css={{ g: 16, mb: 16 }}>
        <FormInput colorLabel="inherit" id="select-printer-name" label={uikitTxt('size-check-select.printer-label')}>
          <Select
            id="select-printer-name"
            data-test="select-printer-name"
            tabIndex={0}
            css={selectStyle}
            value={printer}
            onChange={({ target }) => onPrinterChange(target.value)}
          >
            {/* Without it the first printer would look chosen. */}
            {!printerNames.includes(printer) && (
              <Option value={printer} hidden>
                {printer}
              </Option>
            )}
            {printerNames.map((name) => (
              <Option key={name} value={name}>
                {name}
              </Option>
            ))}
          </Select>
        </FormInput>
        <FormInput colorLabel="inherit" id="select-size-check" label={uikitTxt('size-check-select.paper-size-label')}>
          <Select
            name="size-check"
            id="select-size-check"
            tabIndex={0}
            css={selectStyle}
            value={size}
            onChange={({ target }) => onSizeChange(target.value as PaperSize)}
          >
            {Object.entries(PAPER_LABELS).map(([value, label]) => (
              <Option key={value} value={value}>
                {label}
              </Option>
            ))}
          </Select>
        </FormInput>
      </Flex>
      <Flex align="center" backgroundColor="transparent" css={{ g: 16 }}>
        {isSystemRuntime && registry.isWin32 && <PrinterSettings />}
        {!columnView && (
          <Button tabIndex={1} disabled={!printer} onClick={printTestPage}>
            {uikitTxt('size-check-select.test-print-button')}
          </Button>
        )}
      </Flex>
    </>
  );
}
