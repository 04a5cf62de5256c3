import type { PDFPageProxy } from 'pdfjs-dist';
import workerAddress from 'pdfjs-dist/legacy/build/pdf.worker.min.mjs?url';
import type { PdfOptions } from '#shared/page/print-service.ts';
import { printHtml } from './print.ts';

/** A receipt made for wider paper fits on 56 mm tape at this size. */
export const DEFAULT_SCALE_FACTOR = 0.6;

/** Bitmap pixels per point: what a receipt printer's dots can show. */
export const PDF_RENDER_SCALE = 4;
export const CSS_PIXELS_PER_PDF_POINT = 96 / 72;

const roundCssPixels = (value: number) => Math.round(value * 1000) / 1000;

const STYLE = `
  @page { size: auto; margin: 0; }
  body { margin: 0; padding: 0; }
  img { display: block; margin: 0 auto; max-width: 90%; height: auto; }`;

export async function printFiscalReceiptPdf(printer: string, pdf: string, options: PdfOptions = {}) {
  const { paperFormat = 'big-size', shouldScale, scaleFactor = DEFAULT_SCALE_FACTOR } = options;
  const scale = shouldScale && paperFormat === 'small-size' ? scaleFactor : 1;
  await printHtml(printer, await convertBase64PdfToHtml(pdf, scale), paperFormat);
}

/** A page that holds the pictures of the document's pages, one under the other. */
export async function convertBase64PdfToHtml(pdf: string, scale = 1): Promise<string> {
  // Big, and most shops never print a PDF.
  const { getDocument, GlobalWorkerOptions } = await import('pdfjs-dist/legacy/build/pdf.mjs');
  GlobalWorkerOptions.workerSrc = workerAddress;
  const loading = getDocument({ data: Uint8Array.from(atob(pdf), (char) => char.charCodeAt(0)) });
  try {
    const opened = await loading.promise;
    const draw = async (number: number) => drawPage(await opened.getPage(number), scale);
    const images = await Promise.all(Array.from({ length: opened.numPages }, (_, index) => draw(index + 1)));
    return `<!doctype html><html><head><style>${STYLE}</style></head><body>${images.join('')}</body></html>`;
  } finally {
    await loading.destroy();
  }
}

async function drawPage(page: PDFPageProxy, scale: number) {
  const viewport = page.getViewport({ scale: PDF_RENDER_SCALE });
  const canvas = document.createElement('canvas');
  canvas.width = Math.ceil(viewport.width);
  canvas.height = Math.ceil(viewport.height);
  await page.render({ canvas, viewport, intent: 'print', background: '#ffffff' }).promise;
  const width = roundCssPixels((viewport.width / PDF_RENDER_SCALE) * CSS_PIXELS_PER_PDF_POINT * scale);
  return `<img src="${canvas.toDataURL('image/png')}" style="width:${width}px">`;
}
