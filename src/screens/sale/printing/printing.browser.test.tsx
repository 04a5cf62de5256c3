/*
 * Runs the printing code in a browser with the shell's printers, the runtime flag and the
 * workstation's settings replaced, so that pages are really drawn and the real dialog is clicked.
 * One helper writes small PDFs by hand and another reads a picture's colour back, which shows the
 * order of the pages without stored files. What would have gone to paper is read from the calls of
 * the replaced sendToPrinter.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { ApplicationContext } from '#shared/domain/context.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import { AppStoreProvider } from '#shared/page/store/AppStoreProvider.tsx';
import type { PrintJob } from '#shell/print-job.ts';
import { AlertContainer } from '#ui-kit/index.ts';
import {
  convertBase64PdfToHtml,
  PrintGoodCheckButton,
  PrintingDialog,
  paperSizeToWidthPx,
  printService,
} from './index.ts';

/**
 * Vitest lifts vi.mock above the imports, so the object that its factory returns has to be hoisted
 * as well.
 */
const printers = vi.hoisted(() => ({
  getPrinterNames: vi.fn(async () => ['A4', 'Лента']),
  sendToPrinter: vi.fn(async (_job: unknown) => {}),
}));
vi.mock('#shell/page/printers.ts', () => printers);
// Only the flag changes, the rest of the registry stays real. Without it print() would return
// before it reaches sendToPrinter.
vi.mock('#shared/run/registry.ts', async (original) => ({ ...(await original<object>()), isSystemRuntime: true }));

/** Pages 80 mm wide, each filled with a colour of its own. */
function makePdf(colours: string[]) {
  // Millimetres to points, 72 to the inch: 80 mm is about 226.77.
  const side = (80 / 25.4) * 72;
  // Objects 1 and 2 are the catalogue and the page tree; then each page is followed by its
  // drawing. Three pages are objects 3, 5 and 7, their drawings 4, 6 and 8.
  const kids = colours.map((_, index) => `${3 + index * 2} 0 R`);
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    `<< /Type /Pages /Kids [${kids.join(' ')}] /Count ${kids.length} /MediaBox [0 0 ${side} ${side}] >>`,
    ...colours.flatMap((colour, index) => {
      const drawing = `${colour} rg 0 0 ${side} ${side} re f`;
      return [
        `<< /Type /Page /Parent 2 0 R /Contents ${4 + index * 2} 0 R >>`,
        `<< /Length ${drawing.length} >>\nstream\n${drawing}\nendstream`,
      ];
    }),
  ].map((content, index) => `${index + 1} 0 obj\n${content}\nendobj\n`);
  // There is no cross-reference table, so pdf.js has to find the objects by scanning the file.
  return btoa(`%PDF-1.4\n${objects.join('')}trailer << /Root 1 0 R /Size ${objects.length + 1} >>\n%%EOF`);
}

async function colourOf({ src }: HTMLImageElement) {
  // A parsed document loads no pictures.
  const image = Object.assign(new Image(), { src });
  // An image that is not loaded yet would draw nothing.
  await image.decode();
  const context = new OffscreenCanvas(1, 1).getContext('2d')!;
  // The whole picture is squeezed into one pixel, which is enough because a page has a single
  // colour.
  context.drawImage(image, 0, 0, 1, 1);
  return [...context.getImageData(0, 0, 1, 1).data.slice(0, 3)];
}

const html = (job: PrintJob) => ('html' in job.document ? job.document.html : '');

beforeEach(() => {
  // The dialog writes this variable and the next print reads it; each test starts with a new one.
  let printer = '';
  const localSettings = { sizePrintPaper: undefined as string | undefined };
  const settingsManager = {
    getPrinterName: () => printer,
    updatePrinterName: async (name: string) => {
      printer = name;
    },
    updateSizePrintPaper: async (size: string) => {
      localSettings.sizePrintPaper = size;
    },
  };
  applicationContextService.updateApplicationContext({
    settingsManager,
    localSettings,
  } as unknown as ApplicationContext);
  // Forgets the calls but keeps the implementation.
  printers.sendToPrinter.mockClear();
});

test('a PDF becomes the pictures of its pages, in their order and size', async () => {
  const pdf = makePdf(['1 0 0', '0 1 0', '0 0 1']);
  const document = new DOMParser().parseFromString(await convertBase64PdfToHtml(pdf), 'text/html');
  const images = [...document.images];
  expect(await Promise.all(images.map(colourOf))).toEqual([
    [255, 0, 0],
    [0, 255, 0],
    [0, 0, 255],
  ]);
  // 226.77 points × 96 / 72 is 302.362 CSS pixels, and × 0.6 it is 181.417.
  expect(images[0]!.style.width).toBe('302.362px');
  expect(await convertBase64PdfToHtml(pdf, 0.6)).toContain('width:181.417px');
  await expect(convertBase64PdfToHtml(btoa('no document'))).rejects.toThrow();
  expect((['small-size', 'middle-size', 'big-size'] as const).map(paperSizeToWidthPx)).toEqual([212, 302, undefined]);
});

test('a document without a printer asks for one once and is printed there once', async () => {
  await render(
    <AppStoreProvider>
      <PrintingDialog />
      <AlertContainer />
    </AppStoreProvider>,
  );
  const pdf = makePdf(['0 0 0']);
  const print = () => printService.printPdf(pdf, { shouldScale: true });
  const save = page.getByRole('button', { name: 'Сохранить и напечатать' });
  // No printer is stored yet, so this only opens the dialog.
  await print();
  await save.click();
  await expect.element(page.getByText('Выберите принтер.')).toBeInTheDocument();
  await page.getByLabelText('Принтер').selectOptions('Лента');
  await page.getByLabelText('Бумага').selectOptions('Лента — 56мм');
  // Fails one call only; the next one falls back to the implementation that succeeds.
  printers.sendToPrinter.mockRejectedValueOnce(new Error('paper jam'));
  await save.click();
  await expect.element(page.getByText('Не удалось напечатать чек')).toBeInTheDocument();
  // The dialog closes although the printing failed, and the choice is kept for the next attempt.
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();

  // Now the stored printer is used at once, and shouldScale counts because the paper is
  // small-size.
  await print();
  const jobs = printers.sendToPrinter.mock.calls.map(([job]) => job as PrintJob);
  // The refused job is listed too, since a mock records a call before its promise rejects.
  expect(jobs).toMatchObject([
    { printer: 'Лента', tapeWidth: 56 },
    { printer: 'Лента', tapeWidth: 56 },
  ]);
  // The first request's options are gone with the question.
  expect(jobs.map((job) => /width:([\d.]+)px/.exec(html(job))?.[1])).toEqual(['302.362', '181.417']);
});

test('Enter on the button of the goods check finishes nothing around it', async () => {
  const [outer, print] = [vi.fn(), vi.fn()];
  await render(
    // biome-ignore lint/a11y/noStaticElementInteractions: a screen with keys of its own
    <div onKeyDown={outer}>
      <PrintGoodCheckButton onClick={print} />
    </div>,
  );
  const button = page.getByRole('button').element() as HTMLElement;
  button.focus();
  await userEvent.keyboard('{Enter}');
  // The button is clicked once, and the key press does not reach the element around it.
  expect([outer.mock.calls.length, print.mock.calls.length]).toEqual([0, 1]);
});
