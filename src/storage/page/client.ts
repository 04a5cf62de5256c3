/*
 * Builds the client through which the page's storage code reaches the database bus, and rewords
 * the failure of a damaged database file into advice for the cashier.
 */
import { createBusClient } from '#bus/core.ts';
import { createWindowTransport } from '#bus/page/window.ts';
import { createTxt } from '#shared/texts/texts.ts';
import { DB_BUS_CHANNEL } from '../contract.ts';

const databaseTxt = createTxt({
  ru: {
    damaged: 'База кассы повреждена. Закройте кассу и запустите снова: неотправленные чеки она перенесёт',
  },
  uz: {
    damaged: 'Kassa bazasi buzilgan. Kassani yopib, qayta ishga tushiring: yuborilmagan cheklarni u koʻchiradi',
  },
});

/** What the library says of a damaged file, in words that help. */
const fromString = (text: string) =>
  /disk image is malformed|not a database/.test(text) ? new Error(databaseTxt('damaged')) : undefined;

/**
 * Only texts with "disk image is malformed" or "not a database" are reworded; for others
 * fromString gives undefined.
 */
export const dbBusClient = createBusClient(
  DB_BUS_CHANNEL,
  createWindowTransport({ errorSerializer: () => ({ fromString }) }),
);
