/*
 * Checks how a diagnostic result becomes sections of labelled rows, and how the helpers in
 * values.ts judge single facts. One shared RESULT is rendered with the feature flag off and on,
 * and rowsOf flattens the view into strings that are easy to compare. The expected strings are the
 * real Russian texts, so a change of wording or of row order fails here as well.
 */
import { afterEach, expect, test } from 'vitest';
import type { WindowsService } from '#maintenance/env-check/bus.ts';
import { FLAGS } from '#maintenance/flags/table.ts';
import type { FiscalRegisterInfo } from '#shared/domain/context.ts';
import type { PiotDiagnosticResult } from './result.ts';
import {
  connectionValue,
  dateTimeValue,
  dateValue,
  envVendor,
  esmAppValue,
  isAtolFr,
  servicesSummary,
} from './values.ts';
import { piotDiagnosticResultToView } from './view.ts';

afterEach(() => {
  // The flags are shared by the whole module, and the first test turns this one off; without the
  // reset the later tests would get the short view.
  FLAGS.piotEnvDiagnosticPart2.enabled = true;
});

/**
 * Leaving out the status gives a service that is there but of which Windows has told no state.
 */
const service = (name: string, status?: WindowsService['status'], exists = true): WindowsService => ({
  name,
  exists,
  status,
});
/**
 * Vendor atol makes the two rows appear that are shown for Atol registers only: the driver's
 * services and the port.
 */
const fr = {
  sn: '1',
  fnNumber: '2',
  firmwareVersion: '5.8',
  state: { driverVersion: '10.1' },
  settings: { name: 'АТОЛ 1Ф', vendor: 'atol', config: { type: 'atol', connection: { port: 5555 } } },
} satisfies FiscalRegisterInfo;
/**
 * Handed to the view as a separate argument by rowsOf, not read from RESULT, which has no app of
 * its own.
 */
const app = { isShiftOpen: false, os: 'Windows 10 x64', version: '4.355.0', updateAvailable: true };

/**
 * Mixes good and bad news: one ESM service runs and one is stopped, the lm service is not
 * installed, and the orchestrator reports an error together with data. That data has to show up in
 * the rows all the same.
 */
const RESULT: PiotDiagnosticResult = {
  completedAt: '2026-01-01T00:00:00.000Z',
  host: 'localhost:51401',
  env: {
    status: 'ok',
    data: {
      country: 'RU',
      services: {
        esm: [service('esm', 'RUNNING'), service('esp', 'STOPPED')],
        lm: [service('lm', undefined, false)],
        atol: [service('uem', 'RUNNING')],
      },
      programs: { esm: { installed: true, pids: [5] } },
      drivers: {
        poscenter: { name: 'p', exists: false, arch: 'unknown' },
        atol10: { name: 'a', exists: true, arch: 'x64' },
        shtrikh: { name: 's', exists: false, arch: 'unknown' },
      },
    },
  },
  esm: {
    status: 'ok',
    data: {
      tspiotId: 'ts',
      kktSerial: '',
      kktInn: '77',
      isUpdateAvailable: false,
      lm: { status: 'ready', ip: '10.0.0.2', login: 'admin' },
      settings: { cdnHealthCheckTimeout: 250 },
    },
  },
  orchestrator: {
    status: 'error',
    error: { httpStatus: 0, message: '', method: 'dkktList' },
    data: {
      status: { esp: { code: 3, error: ' нет ключа ' } },
      instanceInfo: {
        version: '2.4',
        licenses: [{ isActive: true, activeTill: '2031-05-31', lastSync: '2026-01-02T03:04:00' }],
        regData: { gismtTspiotId: 'gis' },
      },
      lm: { controllerVersion: '1.1', lmStatus: { version: '1.5', dbVersion: '77', status: 'not_configured' } },
      settings: { gismtAddress: 'https://gis', cdnCodesCheckTimeout: 3000 },
    },
  },
};

/** "label: value", lines joined by "/". */
const rowsOf = (result: PiotDiagnosticResult, register?: FiscalRegisterInfo) =>
  Object.entries(piotDiagnosticResultToView(result, register, app)).map(([section, rows]) => [
    section,
    rows?.map(({ label, value }) => `${label}: ${[value ?? '—'].flat().join('/')}`),
  ]);

/**
 * Expected in both views, since these rows depend neither on the flag nor on the register.
 */
const APP = ['app', ['Версия кассы: 4.355.0 (есть новая)', 'Операционная система: Windows 10 x64', 'Смена: Закрыта']];
/**
 * Mixed states give a list with a line per service, which rowsOf joins with a slash.
 */
const SERVICES = 'Службы ПИоТ: esm: запущена/esp: не запущена';

// RESULT holds answers of the ESM and the orchestrator here too, but with the flag off they are
// ignored: the serial number is the register's 1, and gis-mt is undefined instead of a list of
// rows.
test('the first view knows what Windows and the register tell', () => {
  FLAGS.piotEnvDiagnosticPart2.enabled = false;
  expect(rowsOf(RESULT, fr)).toEqual([
    ['other', ['Страна: RU']],
    ['esm', [SERVICES, 'Программа ЕСМ: Запущена']],
    ['lm', ['Службы: Не установлен']],
    [
      'fr',
      [
        'Подключение: Подключена',
        'Заводской номер: 1',
        'Номер ФН: 2',
        'Модель: АТОЛ 1Ф',
        'Версия драйвера: 10.1',
        'Разрядность драйвера: 64 бита',
        'Прошивка: 5.8',
        'Службы драйвера: Запущены',
        'Порт: 5555',
      ],
    ],
    ['gis-mt', undefined],
    APP,
  ]);
});

// No register is passed, so the rows for Atol are gone and the fields that only the register could
// fill show a dash. The timeouts show both units: 3000 becomes 3 с and 250 becomes 250 мс. The
// database status not_configured is worded by the table for the ESM's states. The licence times
// carry no zone, so the expected text is the same on any machine.
test('the whole view adds the services of the workstation; a part that failed leaves the others', () => {
  expect(rowsOf(RESULT)).toEqual([
    ['other', ['Страна: RU']],
    [
      'esm',
      [
        SERVICES,
        'Программа ЕСМ: Запущена',
        'Версия ЕСМ: 2.4',
        'Связь с ЕСП: Нет: нет ключа',
        'Лицензия: Действует',
        'Лицензия действует до: 31.05.2031',
        'Лицензия проверена: 02.01.2026 03:04',
        'ТС ПИоТ отвечает: Да',
        'Идентификатор ТС ПИоТ: ts',
        'Обновление ЕСМ: Не требуется',
        'Адрес: localhost:51401',
      ],
    ],
    [
      'lm',
      [
        'Службы: Не установлен',
        'Версия: 1.5',
        'Состояние: Готов',
        'Версия контроллера: 1.1',
        'Версия базы: 77',
        'Синхронизация: —',
        'Обновление базы: —',
        'Состояние базы: Не настроен',
        'Адрес: 10.0.0.2',
        'Логин: admin',
      ],
    ],
    [
      'fr',
      [
        'Подключение: Не подключена',
        'Заводской номер: ',
        'Номер ФН: —',
        'ИНН владельца: 77',
        'Регистрационный номер: —',
        'Модель: —',
        'Версия драйвера: —',
        'Разрядность драйвера: —',
        'Прошивка: —',
        'Смена: —',
      ],
    ],
    [
      'gis-mt',
      ['Идентификатор ТС ПИоТ: gis', 'URL:: https://gis', 'Ждать проверки кода: 3 с', 'Ждать ответа площадки: 250 мс'],
    ],
    APP,
  ]);
});

// An object in place of the id is shown as a dash, and reading fields of the number 7 gives
// undefined without throwing. The search runs over the whole JSON because only this one row
// matters.
test('an answer of another shape leaves its row empty', () => {
  const odd = { status: 'ok', data: { tspiotId: { id: 5 }, lm: 7 } } as unknown as PiotDiagnosticResult['esm'];
  expect(JSON.stringify(rowsOf({ completedAt: '', esm: odd }))).toContain('Идентификатор ТС ПИоТ: —');
});

// The first two lists are unknown: one is empty, the other has an existing service without a
// status. PAUSED counts as not running, and a missing service needs no status to be judged.
test.each([
  [[], undefined],
  [[service('a', 'RUNNING'), service('b')], undefined],
  [[service('a', 'RUNNING')], 'Запущены'],
  [[service('a', 'PAUSED'), service('b', undefined, false)], 'Не запущены'],
])('services %j are %s', (services, expected) => {
  expect(servicesSummary(services)).toBe(expected);
});

// The vendor decides first; the type counts only for a vendor that the table lacks, as with other.
// The last case gets the Atol driver by its type and is still not an Atol, because viki is
// excluded by name.
test.each([
  ['atol10', '', 'atol10', true],
  ['other', 'atol10', 'atol10', true],
  ['other', 'shtrih', 'shtrikh', false],
  ['shtrikh_kz', 'atol', 'shtrikh', false],
  ['viki', 'pirit', undefined, false],
  ['viki', 'atol', 'atol10', false],
])('the register of %s %s has the driver %s', (vendor, type, driver, isAtol) => {
  const register = { settings: { vendor, config: { type } } };
  expect([envVendor(register), isAtolFr(register)]).toEqual([driver, isAtol]);
});

// Two processes count as started several times, and a blank error adds nothing to the plain no.
// The last date is built from local parts, month 0 being January, so that formatting in local time
// gives the same hour in any zone.
test('values that say little', () => {
  expect(esmAppValue({ installed: true, pids: [1, 2] })).toBe('Запущена несколько раз');
  expect([connectionValue({ code: 0 }), connectionValue({ code: 1, error: ' ' })]).toEqual(['Есть', 'Нет']);
  expect([dateValue('скоро'), dateValue(undefined), dateTimeValue(new Date(2026, 0, 2, 3, 4).getTime())]).toEqual([
    undefined,
    undefined,
    '02.01.2026 03:04',
  ]);
});
