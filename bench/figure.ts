import type { Page } from 'playwright';

/** One figure of a bench group: `bench/GROUP.ts` default-exports an async function that gives a list of them. */
export type Figure = {
  name: string;
  measured: number;
  limit: number;
  unit: string;
};

export type BenchGroup = () => Promise<Figure[]>;

export function median(values: number[]): number {
  return values.sort((a, b) => a - b)[Math.floor(values.length / 2)]!;
}

/** The page's global object, with the moments of its last events. */
type Noted = typeof globalThis & { last: Record<string, number> };

/** Notes when events come; to be called before the sale page is there, which keeps the scanner's keys to itself. */
export function noteEvents(page: Page) {
  return page.evaluate(() => {
    const { last } = Object.assign(globalThis, { last: {} as Record<string, number> });
    for (const type of ['keydown', 'input']) {
      // The scanner's keys carry times of their own.
      addEventListener(type, () => (last[type] = performance.now()), true);
    }
  });
}

/** Milliseconds from the last such event to the drawn frame in which the first of the elements has the text. */
export async function timeToFrame(
  page: Page,
  on: { event: string; element: string; text: string },
  act: () => Promise<void>,
) {
  const watch = await page.evaluateHandle(({ event, element, text }) => {
    const drawn = new Promise<number>((resolve) => {
      const observer = new MutationObserver(() => {
        if (!document.querySelector(element)?.textContent?.toLowerCase().includes(text)) return;
        observer.disconnect();
        const start = (globalThis as Noted).last[event]!;
        requestAnimationFrame(() => {
          const { port1, port2 } = new MessageChannel();
          port1.onmessage = () => resolve(performance.now() - start);
          port2.postMessage(0);
        });
      });
      observer.observe(document.body, { childList: true, characterData: true, subtree: true });
    });
    return { drawn };
  }, on);
  await act();
  return watch.evaluate(({ drawn }) => drawn);
}
