import { type HiddenPage, withHiddenPage } from './hidden-page.ts';

const MM_PER_INCH = 25.4;
const PIXELS_PER_INCH = 96;
/** Inches. */
const A4 = { paperWidth: 210 / MM_PER_INCH, paperHeight: 297 / MM_PER_INCH };

/** `height` of a page in millimetres. */
export type Pdf = { data: Buffer; height: number };

/** Gives a document as a PDF: A4 pages, or one page as wide as the tape (in millimetres) and as high as its content. */
export function printToPdf(
  browser: string,
  address: string,
  { tapeWidth, signal = new AbortController().signal }: { tapeWidth?: number; signal?: AbortSignal } = {},
): Promise<Pdf> {
  // A browser with a display prints in sight alone, so another one does it.
  return withHiddenPage(address, { browser, signal }, async (page) => {
    const paper = tapeWidth ? await cutTape(page, tapeWidth) : A4;
    const { data } = await page.ask('Page.printToPDF', { printBackground: true, ...paper });
    return { data: Buffer.from(data as string, 'base64'), height: paper.paperHeight * MM_PER_INCH };
  });
}

async function cutTape({ ask, evaluate }: HiddenPage, tapeWidth: number) {
  const paperWidth = tapeWidth / MM_PER_INCH;
  const width = Math.floor(paperWidth * PIXELS_PER_INCH);
  await ask('Emulation.setEmulatedMedia', { media: 'print' });
  // Paper has none, and its width would be missing.
  await ask('Emulation.setScrollbarsHidden', { hidden: true });
  await ask('Emulation.setDeviceMetricsOverride', { width, height: 1, deviceScaleFactor: 1, mobile: false });
  const height = Number(await evaluate('document.documentElement.scrollHeight'));
  // The browser rounds the width of paper up, and pictures grow with it: what only just fitted would begin a second page.
  const paperHeight = (height * 1.01 + 1) / PIXELS_PER_INCH;
  return { paperWidth, paperHeight, marginTop: 0, marginBottom: 0, marginLeft: 0, marginRight: 0 };
}
