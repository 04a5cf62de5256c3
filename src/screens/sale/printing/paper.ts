/*
 * Turns a paper size into a width in millimetres or screen pixels, and gives undefined for a size
 * that has no tape width, such as big-size.
 */
import type { PaperSize } from '#shared/domain/context.ts';

/** Millimetres; a sheet has the width of the printer's own page. */
export const PAPER_SIZE_WIDTH_OPTIONS: Readonly<Partial<Record<PaperSize, number>>> = {
  'small-size': 56,
  'middle-size': 80,
};

export const BASE_SCREEN_DPI = 96;

const MM_PER_INCH = 25.4;

export const getPaperSizeWidthMm = (format: PaperSize): number | undefined => PAPER_SIZE_WIDTH_OPTIONS[format];

/**
 * Rounds to whole pixels: at 96 dpi 56 mm is 211.65, so 212.
 */
export const mmToPixels = (mm: number, dpi: number) => Math.round((mm * dpi) / MM_PER_INCH);

export function paperSizeToWidthPx(format: PaperSize): number | undefined {
  const width = getPaperSizeWidthMm(format);
  return width === undefined ? undefined : mmToPixels(width, BASE_SCREEN_DPI);
}
