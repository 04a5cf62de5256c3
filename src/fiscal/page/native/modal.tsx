/*
 * Asks how a register is attached and which library drives it, then has the caller connect it. The
 * fields are plain strings until submit, when `toAddress` turns them into one `RegisterAddress`
 * that goes to `connect` with an abort signal. That signal decides whether an outcome still
 * counts: once it is aborted, success and failure of the attempt change nothing here. Form and
 * loader take each other's place, but the fields are kept above both, so a failed or cancelled
 * search brings back what was typed.
 */
import { type FormEvent, useEffect, useRef, useState } from 'react';
import { FRSpeed } from '#shared/domain/fiscal-registers.ts';
import { wordsForCashier } from '#shared/errors/for-cashier.ts';
import { logger } from '#shared/logger/logger.ts';
import { serialPortsBusClient } from '#shared/page/bus-clients.ts';
import { Button, Flex, Loader, Modal, Notification } from '#ui-kit/index.ts';
import { FormInput, Input, Option, Select } from '#ui-kit/legacy/inputs/index.ts';
import { Grid } from '#ui-kit/legacy/primitives/index.ts';
import { DeviceNotFound } from '../../errors.ts';
import type { RegisterAddress, RegisterConnection } from '../connection.ts';
import type { NativeMaker } from './makers.ts';
import { nativeRegisterTxt } from './texts.ts';

type Props = {
  maker: NativeMaker;
  /** Must leave everything as it was when the signal gives up. */
  connect: (address: RegisterAddress, signal: AbortSignal) => Promise<unknown>;
  /**
   * Called after a successful attempt that was not given up. The window does not hide itself,
   * since `open` is fixed below: the caller has to take it away.
   */
  onConnected: () => void;
  onClose: () => void;
};

/**
 * `Object.values` makes a new array, so reversing it in place leaves `FRSpeed` as it was.
 */
const SPEEDS = Object.values(FRSpeed).reverse();
/**
 * Stands for no particular port. It goes into the address as it is, and `toAddress` does not count
 * it as a missing field.
 */
const ANY = '';
/** Side by side, or the smallest screen hides the button. */
const PAIR = { gridTemplateColumns: '1fr 1fr', columnGap: 16 };
const INITIAL = { way: 'port', port: ANY, speed: FRSpeed._115200 as string, address: '', tcpPort: '', esp: '' };
/**
 * The library is not among the initial values because it depends on the maker.
 */
type Fields = typeof INITIAL & { library: string };

/** A library is named without the extension, which each system has its own. */
const toPaths = (text: string) => [text.trim().replace(/\.(dll|so|dylib)$/i, '')].filter(Boolean);

/** Nothing while a field is missing. */
function toAddress({ vendor }: NativeMaker, fields: Fields): RegisterAddress | undefined {
  // Blank text gives an empty list, so the length tells whether a library was named: `
  // libfptr10.so ` becomes `['libfptr10']`, spaces alone become `[]`.
  const libpaths = toPaths(fields.library);
  const address = fields.address.trim();
  const port = fields.tcpPort.trim();
  if (libpaths.length === 0 || (fields.way === 'tcp' && !(address && port))) return undefined;
  // The three are built together and one is picked by `way`. The `!` below holds because the
  // select offers exactly these keys: a new way needs an entry here as well as an option there.
  const connections: Record<string, RegisterConnection> = {
    port: { way: 'port', port: fields.port, speed: fields.speed as FRSpeed },
    tcp: { way: 'tcp', address, port },
    usb: { way: 'usb' },
  };
  // This field may stay blank, and for a maker without `hasEspLibrary` it is not even shown: the
  // result then carries `undefined`, not an empty list.
  const espLibpaths = toPaths(fields.esp);
  return {
    vendor,
    connection: connections[fields.way]!,
    libpaths,
    espLibpaths: espLibpaths.length > 0 ? espLibpaths : undefined,
  };
}

function explain(failure: unknown): string {
  // Compared by identity, so `connect` must reject with this very value, not with a copy or a
  // wrapper.
  if (failure === DeviceNotFound) return nativeRegisterTxt('not-found');
  const words = wordsForCashier(failure);
  // The system says in English what it has not found.
  return words.includes('Failed to load shared library') ? nativeRegisterTxt('no-library') : words;
}

/** Finds a register that its maker's library drives, and connects it. */
export function NativeRegisterModal({ maker, connect, onConnected, onClose }: Props) {
  const [fields, setFields] = useState<Fields>({ ...INITIAL, library: maker.library });
  const [ports, setPorts] = useState<string[]>([]);
  const [error, setError] = useState('');
  const [isSearching, setSearching] = useState(false);
  // A ref, so that the cleanup and `giveUp` reach the newest attempt, whichever render they come
  // from.
  const attempt = useRef<AbortController>(undefined);
  const form = useRef<HTMLFormElement>(null);
  // Each entry of the list is an object whose keys are port names, so `[{ COM3: … }]` gives
  // `['COM3']`. A failed read is logged and no more: the choice of any port is still there.
  useEffect(() => {
    serialPortsBusClient
      .getCOMPortList()
      .then((list) => setPorts((list ?? []).flatMap(Object.keys)))
      .catch((failure) => logger.error('Порты не прочитаны', failure));
    // A window that goes away waits for nothing any more.
    return () => attempt.current?.abort();
  }, []);
  // The form is mounted anew after a search, so the focus has to be set again each time one ends.
  // With it on the button, Enter repeats the search.
  useEffect(() => {
    if (!isSearching) form.current?.querySelector<HTMLElement>('[type=submit]')?.focus();
  }, [isSearching]);

  async function submit(event: FormEvent) {
    event.preventDefault();
    const address = toAddress(maker, fields);
    if (!address) return setError(nativeRegisterTxt('empty-field'));
    // An aborted controller can't be used again, so each attempt gets its own. The signal is held
    // in a constant because `attempt.current` may belong to a later attempt by the time `connect`
    // settles.
    attempt.current = new AbortController();
    const { signal } = attempt.current;
    setError('');
    setSearching(true);
    try {
      await connect(address, signal);
      if (!signal.aborted) onConnected();
    } catch (failure) {
      if (!signal.aborted) setError(explain(failure));
    } finally {
      // Say the first attempt is cancelled and a second one started: when the first settles late,
      // its own signal is aborted, so it does not take away the loader of the second.
      if (!signal.aborted) setSearching(false);
    }
  }
  // Goes back to the form at once, without waiting for `connect` to settle. The state is set here
  // because `submit` leaves it alone after an abort.
  function giveUp() {
    attempt.current?.abort();
    setSearching(false);
  }

  const change = (name: keyof Fields) => (value: string) => setFields((before) => ({ ...before, [name]: value }));
  // One name serves as the field, the element's id and the key of the label's text, so a renamed
  // field needs its text renamed too.
  const choice = (name: 'way' | 'port' | 'speed', options: [value: string, view: string][]) => (
    <FormInput colorLabel="inherit" id={name} label={nativeRegisterTxt(name)}>
      <Select id={name} name={name} value={fields[name]} onChange={({ target }) => change(name)(target.value)}>
        {options.map(([value, view]) => (
          <Option key={value} value={value}>
            {view}
          </Option>
        ))}
      </Select>
    </FormInput>
  );
  const text = (name: 'address' | 'tcpPort' | 'library' | 'esp', label: string, hint?: string) => (
    <FormInput colorLabel="inherit" id={name} label={label} info={hint}>
      <Input id={name} value={fields[name]} onChange={({ target }) => change(name)(target.value)} />
    </FormInput>
  );

  return (
    <Modal
      open
      // Escape goes one step back: here it gives the search up.
      onClose={isSearching ? giveUp : onClose}
      title={nativeRegisterTxt('title', { maker: maker.name() })}
      dataTestId="native-register-modal"
      options={{ footer: null, closable: true, actionButton: null, autoFocusable: true }}
    >
      {isSearching ? (
        <Flex direction="column" alignItems="center" gap={24}>
          <Loader />
          <Button view="outlined-info" size="medium" fullWidth onClick={giveUp}>
            {nativeRegisterTxt('cancel')}
          </Button>
        </Flex>
      ) : (
        <form ref={form} onSubmit={submit}>
          <Flex direction="column" gap={16}>
            {choice('way', [
              ['port', nativeRegisterTxt('way.port')],
              ['tcp', nativeRegisterTxt('way.tcp')],
              ['usb', nativeRegisterTxt('way.usb')],
            ])}
            {fields.way === 'port' && (
              <Grid css={PAIR}>
                {choice('port', [
                  [ANY, nativeRegisterTxt('any-port')],
                  ...ports.map((port) => [port, port] as [string, string]),
                ])}
                {choice(
                  'speed',
                  SPEEDS.map((speed) => [speed, speed]),
                )}
              </Grid>
            )}
            {fields.way === 'tcp' && (
              <Grid css={PAIR}>
                {text('address', nativeRegisterTxt('address'))}
                {text('tcpPort', nativeRegisterTxt('tcp-port'))}
              </Grid>
            )}
            {text('library', nativeRegisterTxt('library'), nativeRegisterTxt('library-hint'))}
            {maker.hasEspLibrary && text('esp', nativeRegisterTxt('esp-library'))}
            {error && <Notification type="warning">{error}</Notification>}
            <Button type="submit" size="medium">
              {nativeRegisterTxt('find')}
            </Button>
          </Flex>
        </form>
      )}
    </Modal>
  );
}
