import { logger } from '../logger/logger.ts';
import { createTxt, getCurrentAppLanguage } from '../texts/texts.ts';

const failureTxt = createTxt({
  ru: {
    'no-room': 'На диске компьютера нет места, и касса не может записывать чеки. Удалите лишние файлы.',
    unknown: 'Касса не справилась. Повторите; если не поможет, закройте кассу и запустите снова.',
  },
  uz: {
    'no-room': 'Kompyuter diskida joy qolmagan, kassa cheklarni yoza olmayapti. Keraksiz fayllarni oʻchiring.',
    unknown: 'Kassa buni bajara olmadi. Takrorlang; yordam bermasa, kassani yopib, qayta ishga tushiring.',
  },
});

/** The kinds of failures that a program makes without anybody's words for people. */
const PROGRAM_KINDS = /^(Type|Range|Reference|Syntax|Sqlite|Abort|Timeout|Gone|Aggregate)Error\b|^DOMException\b/;

/** What the fiscal register's process puts before the words of a failure that it doesn't know. */
const NAMED_OPERATION = /^Неизвестная ошибка метода \w+: /;

/** What the system says of a file, a program or a line that isn't there. */
const SYSTEM_CODE = /\b(ENO[A-Z]+|ECONN[A-Z]+|EACCES|EPERM|EBUSY|EEXIST|EIO|EPIPE|ETIMEDOUT|EHOSTUNREACH)\b/;

function isForPeople({ name, message }: { name: string; message: string }): boolean {
  if (/[а-яё]/i.test(message)) return true;
  if (message.trim() === '' || PROGRAM_KINDS.test(name) || PROGRAM_KINDS.test(message) || SYSTEM_CODE.test(message))
    return false;
  // Plain errors speak to the cashier in his language, or to programmers in English; devices have names of their own.
  return name !== 'Error' || getCurrentAppLanguage() === 'uz';
}

/** What the database and the system say of a full disk, also in another process. */
export const isNoRoom = (failure: unknown): boolean =>
  /database or disk is full|ENOSPC/.test(String(Object(failure).message ?? failure));

export const noRoomText = () => failureTxt('no-room');

/** The words that a failure has for the cashier; nothing for one that was never meant for him, and then the log has it. */
export function wordsOf(failure: unknown): string | undefined {
  const { name = 'Error', message = String(failure ?? '') } = Object(failure) as Partial<Error>;
  const told = { name: String(name), message: String(message).replace(NAMED_OPERATION, '') };
  if (isForPeople(told)) return told.message;
  logger.error('Отказ без слов для кассира', failure);
  return isNoRoom(failure) ? noRoomText() : undefined;
}

/** What to do after a failure without words. */
export const unknownFailureText = () => failureTxt('unknown');

export const wordsForCashier = (failure: unknown): string => wordsOf(failure) ?? unknownFailureText();
