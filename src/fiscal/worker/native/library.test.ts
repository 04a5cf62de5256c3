import { expect, it } from 'vitest';
import { type ForeignFunctions, NativeLibrary } from './library.ts';

const PREFIX = 'Не удалось загрузить библиотеку. ';
const supportedOs = ['win32', 'linux', 'darwin'];

it('tells why the system did not load a library', () => {
  expect(() => new NativeLibrary('/nowhere/libfptr10', { supportedOs })).toThrow(`${PREFIX}Error: `);
});

it('says which library to install in place of one for other programs', () => {
  const load = () => {
    throw new Error("Cannot load 'Intel 386+' DLL in 'AMD x64' process");
  };
  // toThrow with a string looks for a part of the message, so the processor architecture that
  // follows in brackets may differ between machines.
  expect(() => new NativeLibrary('/lib/pirit', { supportedOs }, { platform: 'win32', load })).toThrow(
    `${PREFIX}pirit не подходит этой кассе: установите драйвер производителя ККТ для 64-битных программ`,
  );
});

it.each([
  ['win32', '/lib/pirit.dll', 'str16', 'char16_t'],
  ['linux', '/lib/pirit.so', 'str32', 'char32_t'],
  ['darwin', '/lib/pirit.dylib', 'str32', 'char32_t'],
])('loads the file of %s and binds with its types', (platform, path, wcstr, char_t) => {
  const asked: unknown[] = [];
  const foreign: ForeignFunctions = {
    platform,
    load(file) {
      asked.push(file);
      return {
        // A bound function answers with the arguments of its own binding, which lets the test
        // below read the convention, name and types.
        func:
          (...args) =>
          () =>
            args,
        unload: () => {},
      };
    },
  };
  const library = new NativeLibrary('/lib/pirit', { supportedOs }, foreign);
  expect(asked).toEqual([path]);
  expect(library).toMatchObject({ isOldVersion: false, osDependentTypes: { wcstr, char_t } });
  expect(library.func('open', 'int', [wcstr])()).toEqual(['__stdcall', 'open', 'int', [wcstr]]);
  expect(new NativeLibrary('/lib/pirit_old', { supportedOs }, foreign).isOldVersion).toBe(true);
});

// The extension is looked up before the list of supported systems: linux has one and fails on the
// list, aix fails earlier.
it.each([
  ['linux', 'Библиотека не поддержана для платформы linux'],
  ['aix', 'Расширение файла библиотеки не определено для платформы aix'],
])('opens no file on %s when there is none for it', (platform, reason) => {
  // If a file were opened, the message would end in "opened" and the match would fail.
  const load = () => {
    throw new Error('opened');
  };
  expect(() => new NativeLibrary('/lib/pirit', { supportedOs: ['win32'] }, { platform, load })).toThrow(
    `${PREFIX}Error: ${reason}`,
  );
});
