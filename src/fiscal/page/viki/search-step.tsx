/*
 * Draws the search step: instructions, the address form and, below it, what the search has
 * brought. Checked values go up from the form to `handleSearch`; the flow's state comes back down
 * as one status that picks between loader, error and list. Keys do part of the work: a new search
 * id mounts the whole content again and a new status mounts the result again, which resets the
 * local state and moves the focus.
 */
import { type FormEvent, useEffect, useId, useRef, useState } from 'react';
import { walkButtons } from '#shared/page/walk-buttons.ts';
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { type PictureName, pictures } from '#ui-kit/images/pictures.ts';
import { Button, Flex, Icon, Input, Loader, Text } from '#ui-kit/index.ts';
import type { VikiPrinter } from '../../viki/answers.ts';
import { getVikiDriverErrorMessage } from './error-messages.ts';
import type { Flow } from './flow.ts';
import { type SearchAddress, vikiConnectKktFormSchema } from './form-schema.ts';
import { vikiTxt } from './texts.ts';
import styles from './viki.module.css';

type Status = 'initial' | 'loading' | 'error' | 'success';

/**
 * Looked up by the model's `latin` name; a model that is not here gets the placeholder picture.
 */
const PICTURES: Readonly<Record<string, PictureName>> = {
  VikiPrint_80: '80+.png',
  VikiPrint_57_plus: '57+.png',
  VikiPrint_57: '57f.png',
};

/**
 * `getVikiDriverErrorMessage` separates its lines with `\n`, and each becomes a paragraph. The
 * line itself is the key, so the lines of one message should differ.
 */
export function VikiErrorState({ message }: { message: string }) {
  return (
    <Flex direction="column" alignItems="center" gap={16} role="alert" className={styles.message}>
      <Icon data={Icons.WarningSign128} size={128} testId="viki-connect-kkt-warning-icon" />
      <div>
        {message.split('\n').map((line) => (
          <Text key={line} as="p" variant="body-l" align="center">
            {line}
          </Text>
        ))}
      </div>
    </Flex>
  );
}

function VikiConnectKktInstructions() {
  return (
    <Flex direction="column" gap={8}>
      {(['connect-kkt.item-1', 'connect-kkt.item-2', 'connect-kkt.item-3'] as const).map((item) => (
        <Text key={item} as="p" variant="body-m">
          {vikiTxt(item)}
        </Text>
      ))}
    </Flex>
  );
}

type FormProps = { defaults: SearchAddress; isLoading: boolean; onSearch: (address: SearchAddress) => void };

/** Stays open for another address while a search runs: a service that hangs must not hold the cashier. */
function VikiConnectKktForm({ defaults, isLoading, onSearch }: FormProps) {
  // A prefix unique to this form: it ties label, input and error text together, and `submit` finds
  // the wrong field by the same id.
  const id = useId();
  // Read once, at mounting. Later defaults arrive because `VikiPrintConnection` changes the key
  // and the form starts anew.
  const [typed, setTyped] = useState(defaults);
  const [errors, setErrors] = useState<Partial<SearchAddress>>({});
  const button = useRef<HTMLButtonElement>(null);
  // Where the defaults fit, one Enter searches.
  useEffect(() => button.current?.focus(), []);

  function submit(event: FormEvent) {
    event.preventDefault();
    const checked = vikiConnectKktFormSchema(typed);
    // Replaces both messages, so that of a corrected field goes away at the next submit, not while
    // typing.
    setErrors(checked.errors);
    // The order matters: with both fields wrong, the focus goes to the address.
    const wrong = (['address', 'port'] as const).find((name) => checked.errors[name]);
    if (wrong) document.getElementById(id + wrong)?.focus();
    else onSearch(checked.values);
  }

  // The name is also part of the text's key and the name of the style. The error element is there
  // even when it has nothing to say, because screen readers announce a change inside a `status`
  // region that already exists.
  const field = (name: keyof SearchAddress) => (
    <Flex direction="column" gap={4} className={styles[name]}>
      <Text as="label" htmlFor={id + name} variant="body-s">
        {vikiTxt(`connect-kkt.${name}`)}
      </Text>
      <Input
        id={id + name}
        inputSize="small"
        value={typed[name]}
        isError={errors[name] !== undefined}
        aria-describedby={`${id}${name}-error`}
        onChange={(text) => setTyped((before) => ({ ...before, [name]: text }))}
      />
      <Text id={`${id}${name}-error`} variant="caption-s" role="status" color="var(--color-danger)">
        {errors[name]}
      </Text>
    </Flex>
  );
  return (
    <form onSubmit={submit} aria-busy={isLoading} noValidate>
      <Flex gap={12}>
        {field('address')}
        {field('port')}
        <Button ref={button} type="submit" className={styles.search}>
          {vikiTxt('connect-kkt.search')}
        </Button>
      </Flex>
    </form>
  );
}

/**
 * The no-break space keeps the label and the number from being parted at the end of a line.
 */
function PrinterInfo({ printer: { model, plant_number } }: { printer: VikiPrinter }) {
  return (
    <>
      <img src={pictures[PICTURES[model.latin] ?? 'kkt_placeholder.png']} alt="" className={styles.picture} />
      <Flex direction="column" gap={4}>
        <Text variant="body-l">{model.cyrilic}</Text>
        <Text variant="caption-s">{`${vikiTxt('select-kkt.plant-number')}\u00a0${plant_number}`}</Text>
      </Flex>
    </>
  );
}

type ListProps = {
  printers: VikiPrinter[];
  isLoading: boolean;
  errorText?: string;
  onSelect: (printer: VikiPrinter) => void;
};

export function FRList({ printers, isLoading, errorText, onSelect }: ListProps) {
  const first = useRef<HTMLButtonElement>(null);
  // Runs at mounting, when a loading list has no button yet. The `key={status}` given by the
  // parent mounts the list again once the printers arrive, and then the first one gets the focus.
  // Without that key the focus would stay where it was.
  useEffect(() => first.current?.focus(), []);
  // The hooks stand above these returns because React needs the same hooks in every render.
  // Loading comes before the error, and the error before the empty list, which would otherwise
  // read as no devices found.
  if (isLoading) return <Loader />;
  if (errorText) return <VikiErrorState message={errorText} />;
  if (printers.length === 0) return <VikiErrorState message={vikiTxt('select-kkt.no-devices')} />;
  return (
    <Flex direction="column" gap={12}>
      <Text variant="header3">{vikiTxt('connect-kkt.select-kkt-for-connect')}</Text>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: hears the arrows of the buttons inside */}
      <div className={styles.printers} onKeyDown={walkButtons}>
        {printers.map((printer, index) => (
          <button
            key={printer.plant_number}
            ref={index === 0 ? first : undefined}
            type="button"
            data-log-id="choose-printer"
            className={styles.printer}
            onClick={() => onSelect(printer)}
          >
            <PrinterInfo printer={printer} />
          </button>
        ))}
      </div>
    </Flex>
  );
}

type ContentProps = Omit<FormProps, 'isLoading'> & Omit<ListProps, 'isLoading'> & { status: Status };

export function VikiConnectKktContent({ status, defaults, onSearch, printers, errorText, onSelect }: ContentProps) {
  // The form gets this for `aria-busy` alone and can still be submitted, so another search may
  // start before the current one has ended.
  const isLoading = status === 'loading';
  return (
    <Flex direction="column" gap={24} data-test="viki-connect-kkt-content">
      <VikiConnectKktInstructions />
      <VikiConnectKktForm defaults={defaults} isLoading={isLoading} onSearch={onSearch} />
      {status !== 'initial' && (
        <div data-test={`viki-connect-kkt-${status}`} className={styles.result}>
          <FRList
            key={status}
            printers={printers}
            isLoading={isLoading}
            errorText={status === 'error' ? (errorText ?? vikiTxt('connect-kkt.connection-error')) : undefined}
            onSelect={onSelect}
          />
        </div>
      )}
    </Flex>
  );
}

/**
 * Reduces the flow to one status. No request gives `initial`, whatever the list holds. One printer
 * without an error stays `loading`, so that it is not offered as a choice just before the step
 * changes.
 */
function statusOf({ searchRequest, printersState }: Flow): Status {
  const { printers, isLoading, error } = printersState;
  if (!searchRequest) return 'initial';
  // The only printer is being connected without a choice.
  if (isLoading || (!error && printers.length === 1)) return 'loading';
  // Two printers are a `success` and so are none: `FRList` itself tells an empty list from a full
  // one.
  return error ? 'error' : 'success';
}

export function VikiPrintConnection({ flow }: { flow: Flow }) {
  // After a cancelled connection the request is gone, and `formDefaults` brings the address back.
  // A failure without a numeric code gives no `errorText`, so the content falls back to its
  // general words about the connection.
  const { searchRequest, formDefaults, printersState } = flow;
  return (
    <div data-test="viki-print-connection">
      <VikiConnectKktContent
        key={searchRequest?.id ?? 'initial'}
        status={statusOf(flow)}
        defaults={searchRequest ?? formDefaults}
        printers={printersState.printers}
        errorText={getVikiDriverErrorMessage(printersState.error)}
        onSearch={flow.handleSearch}
        onSelect={flow.connectPrinter}
      />
    </div>
  );
}
