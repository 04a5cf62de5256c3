import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright';
import { expect, vi } from 'vitest';
import type { ServiceGood } from '#api/contract.ts';
import { MarkedCodes } from '../stand-ins/marking/marked-codes.ts';
import { startTrueApi } from '../stand-ins/marking/true-api.ts';
import { startService } from '../stand-ins/service/service.ts';
import { startTerminal } from '../stand-ins/unitodi/terminal.ts';
import { BY_HAND } from './cashier.ts';
import { newFolder, type Register, type RegisterOptions, startRegister } from './register.ts';

type ShopOptions = Omit<RegisterOptions, 'folder'> & {
  /** What the service sells, and where. */
  service?: Parameters<typeof startService>[0];
  hasCardTerminal?: boolean;
  hasScales?: boolean;
};

export type Shop = Awaited<ReturnType<typeof openShop>>;

/**
 * A shop of its own: the service, the marking system and a card terminal, with the register that `start` starts and starts
 * again. What speaks of the screen means the register that runs now.
 */
export async function openShop({ service: sells, hasCardTerminal, hasScales, settings, ...options }: ShopOptions = {}) {
  const folder = newFolder();
  const codes = new MarkedCodes();
  const [service, marking, terminal] = await Promise.all([
    startService({ markedCodes: codes, ...sells }),
    startTrueApi(codes),
    startTerminal(),
  ]);
  // To draw a picture is a good part of a page's work, and few scenarios look at one.
  for (const good of service.shop.goods.rows()) good.image = undefined;
  const { connection } = terminal;
  const paperFile = join(folder, 'paper.txt');
  let isKnown = false;
  let register: Register | undefined;
  const page = () => register!.page;
  const at = (id: string) => page().getByTestId(id);

  return {
    service,
    marking,
    terminal,
    codes,
    /** What the register has printed; beside it lies the register's own book. */
    paperFile,
    get register() {
      return register!;
    },
    /** Answers the page of the new start; the workstation keeps its settings, but for those that are named. */
    async start(changes?: RegisterOptions['settings']): Promise<Page> {
      const first = {
        apiHostname: service.host,
        markingHostListUrl: marking.url,
        testRegisterPaper: paperFile,
        sampleDevices: {
          ...(hasCardTerminal && {
            pinpad: { filename: 'unitodi', vendor: 'unitodi', connection, device: { connection } },
          }),
          ...(hasScales && { scales: { vendor: 'test-driver', port: 'test-port' } }),
        },
        ...settings,
      };
      register = await startRegister({
        ...options,
        folder,
        settings: isKnown && !changes ? undefined : { ...first, ...changes },
      });
      isKnown = true;
      await page().setViewportSize({ width: 1366, height: 768 });
      return page();
    },
    async close() {
      await register?.stop();
      await Promise.all([service, marking, terminal].map(({ stop }) => stop()));
    },

    /** A product, by how its name begins. */
    good: (name: string) => service.shop.goods.rows().find((good) => good.name.startsWith(name)) as ServiceGood,
    /** What has arrived at the service. */
    documents: (path: string) => service.documents.all(path).map(({ body }) => body),
    /** The newest of these documents, once it is the one that is looked for: earlier scenarios may have sent some, or none. */
    newest: (path: string, sought: object) =>
      vi.waitFor(() => {
        const document = service.documents.all(path).at(-1)?.body;
        expect(document).toMatchObject(sought);
        return document!;
      }),
    /** All that the register has printed. */
    paper: () => readFileSync(paperFile, 'utf8'),

    at,
    see: (text: string | RegExp) => page().getByText(text).first().waitFor(),
    gone: (text: string | RegExp) => page().getByText(text).first().waitFor({ state: 'detached' }),
    shows: (id: string, text: string) =>
      vi.waitFor(async () => expect((await at(id).textContent())!.replaceAll('\u00a0', ' ')).toBe(text)),
    /** Waits until the receipt holds these rows alone, the newest first: the quantities with the names. */
    holds: (...rows: string[]) =>
      vi.waitFor(async () => {
        const shown = await page().evaluate(() =>
          Array.from(document.querySelectorAll('[data-test=receipt-item]'), (row) => {
            const text = (name: string) => row.querySelector(`[data-test=${name}]`)!.textContent!.trim();
            return `${text('receipt-position-information').split(' × ')[0]} ${text('receipt-position')}`;
          }),
        );
        expect(shown).toEqual(rows);
      }),
    async press(...keys: string[]) {
      for (const key of keys) await page().keyboard.press(key);
    },
    type: (text: string) => page().keyboard.type(text, BY_HAND),
  };
}
