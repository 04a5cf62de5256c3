/** The speeds of a serial line, in baud, that are offered for a fiscal register. */
export const FRSpeed = {
  _4800: '4800',
  _9600: '9600',
  _14400: '14400',
  _19200: '19200',
  _38400: '38400',
  _57600: '57600',
  _115200: '115200',
} as const;
export type FRSpeed = (typeof FRSpeed)[keyof typeof FRSpeed];

/** Whether the workstation drives the register itself or the cloud prints its receipts. */
export const FiscalType = { Master: 'Master', Cloud: 'Cloud' } as const;
export type FiscalType = (typeof FiscalType)[keyof typeof FiscalType];

/** What the cashier reads when a register fails in one of the four common ways, whatever its maker. */
export const FR_COMMON_ERROR_TEXT = {
  DEVICE_NOT_FOUND: 'Ошибка печати. ККТ не подключена. Для завершения операции необходимо подключить ККТ.',
  SHIFT_EXCEEDED_24_HOURS: 'Смена превысила 24 часа. Закройте текущую смену и продолжите.',
  SHIFT_ALREADY_CLOSED: 'Смена на ККТ уже закрыта. Закройте смену в Вармео и продолжите.',
  NO_PAPER: 'В ККТ закончилась бумага. Вставьте бумагу, чтобы продолжить.',
} as const;

interface TCPConnectionAsyncConfig {
  address: unknown;
  port: unknown;
}

/** Tells a connection over TCP by its members alone: either may still be empty. */
export function isTCPConnectionAsyncConfig(config: object): config is TCPConnectionAsyncConfig {
  return 'address' in config && 'port' in config;
}
