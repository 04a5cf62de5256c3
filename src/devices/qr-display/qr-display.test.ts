/*
 * Runs the display's handlers against mocked serial ports and an in-memory database, and checks
 * the bytes that reach the port, the state of each port afterwards and the stored record. Every
 * port a driver opens goes into `opened`, so a test can look at it after the driver has let go of
 * it. The hooks rebuild the ports, the table and that list around each test, as all three are
 * shared. The last test uses the driver for automated runs, which needs no port at all.
 */
import { readFileSync } from 'node:fs';
import { type SerialPort, SerialPortMock } from 'serialport';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { dbBusClientMain } from '#storage/main/bus.ts';
import { db } from '#storage/main/database.ts';
import { DeviceSettingsDao } from '../settings-dao.ts';
import { createQrDisplayHandlers } from './main/bus.ts';
import {
  CLEAR_COMMAND,
  ERROR_COMMAND,
  GET_VERSION_COMMAND,
  MertechDriver,
  OK_COMMAND,
  qrFrame,
} from './main/mertech-driver.ts';
import { QrDisplayTestDriver } from './main/test-driver.ts';

const settings = new DeviceSettingsDao<{ port: string; vendor: string }>(dbBusClientMain, 'qr_display_settings');
const context = {} as never;
const qrData = { data: 'https://qr.example/1', paymentId: '1', acquiringType: 'SBP' };

let opened: SerialPort[] = [];
/**
 * Stands in for the driver's way of opening a port and keeps what it opened, including ports on
 * which connecting later fails.
 */
const open = (path: string) => {
  const port = new SerialPortMock({ path, baudRate: 57_600 }) as unknown as SerialPort;
  opened.push(port);
  return port;
};
/**
 * Upper-case hex, because the driver's command constants are compared in that form.
 */
const recorded = (port: SerialPort) =>
  (port as unknown as SerialPortMock).port?.recording.toString('hex').toUpperCase();

beforeEach(() => {
  // The echo on COM3 gives the driver an answer to its version request, so the port passes for a
  // display. COM4 opens but stays silent, and COM9 is left out on purpose.
  SerialPortMock.binding.createPort('COM3', { echo: true, record: true });
  SerialPortMock.binding.createPort('COM4', { echo: false });
  db.init(':memory:');
  db.exec(readFileSync('src/migrations/011-PW6014.sql', 'utf8'));
});
afterEach(() => {
  db.close();
  SerialPortMock.binding.reset();
  opened = [];
});

test('what is shown arrives in frames, in order, until the port closes', async () => {
  const driver = new MertechDriver(open);
  const display = createQrDisplayHandlers(driver, settings);
  // Nothing is connected yet, so this call must pass quietly and leave no bytes: the recording
  // below begins with the version request.
  await display.showOk(context);
  const record = await display.findQrDisplay('COM3', context);
  expect(record).toEqual({ port: 'COM3', vendor: 'mertech' });
  await display.recordQrDisplaySettings(record!, context);
  await display.clear(context);
  await display.showQr(qrData, context);
  // Would end the frame and begin a command.
  await display.showQr({ ...qrData, data: 'a\x03\x02\xf0\x03CLS' }, context);
  await display.showOk(context);
  await display.showError(context);
  const [port] = opened;
  // Writes are buffered; without the drain the recording could be read before the last frame is in
  // it.
  await new Promise((resolve) => port!.drain(resolve));
  // A QR frame is 02 F0 03, then the data, then 03. The data shown just before, which itself
  // contains 03, must leave no trace between this frame and the OK command.
  const qr = `02F003${Buffer.from(qrData.data).toString('hex').toUpperCase()}03`;
  expect(recorded(port!)).toBe([GET_VERSION_COMMAND, CLEAR_COMMAND, qr, OK_COMMAND, ERROR_COMMAND].join(''));
  expect(qrFrame('')).toBeUndefined();

  // Only an explicit `true` deletes the record, so `undefined` closes the port and keeps it.
  await display.closeConnect(undefined as never, context);
  expect(port!.isOpen).toBe(false);
  await display.showOk(context);
  // The record has stayed: the next start finds the display by it.
  expect(await display.reconnectQrDisplay(context)).toEqual(record);
  // Without its table the deletion has to fail. The port opened by the reconnection must be closed
  // all the same, hence two closed ports in the list.
  db.exec('DROP TABLE qr_display_settings');
  await expect(display.closeConnect(true, context)).rejects.toThrow('qr_display_settings');
  expect(opened.map(({ isOpen }) => isOpen)).toEqual([false, false]);
});

test('a port without a display is left free', async () => {
  const driver = new MertechDriver(open);
  // Not awaited yet, so the attempt on COM9 begins while this one still waits for an answer. Each
  // must fail with the name of its own port.
  const silent = driver.connect('COM4');
  await expect(driver.connect('COM9')).rejects.toThrow('На порту COM9 нет дисплея');
  await expect(silent).rejects.toThrow('На порту COM4 нет дисплея');
  await expect(driver.connect('COM4')).rejects.toThrow('На порту COM4 нет дисплея');
  // Three attempts, three ports. `opening` counts too, since a port still being opened would soon
  // be held again.
  expect(opened.map(({ isOpen, opening }) => isOpen || opening)).toEqual([false, false, false]);
});

test('an automated run sees what the display would show', async () => {
  const display = createQrDisplayHandlers(new QrDisplayTestDriver(), settings);
  // Before a connection the call changes nothing, and the screen stays `empty`.
  await display.showQr(qrData, context);
  expect(await display.getTestState(context)).toEqual({ connected: false, screen: 'empty' });
  await expect(display.findQrDisplay('', context)).rejects.toThrow('QR display test port is empty');
  await display.findQrDisplay('COM1', context);
  await display.showQr(qrData, context);
  expect(await display.getTestState(context)).toEqual({ connected: true, port: 'COM1', screen: 'qr', qrData });
  // With no driver the handlers answer `undefined` instead of failing; the settings model turns
  // that answer into its own message.
  const absent = createQrDisplayHandlers(undefined, settings);
  expect([await absent.getTestState(context), await absent.findQrDisplay('COM1', context)]).toEqual([
    undefined,
    undefined,
  ]);
});
