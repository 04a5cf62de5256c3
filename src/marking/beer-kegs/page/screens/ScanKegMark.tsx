/*
 * Shows the window in which a new keg gets its code and its beer. A scan goes to createKegStore;
 * once the store holds a product, KegCheck replaces the scan hint, validates the code and, if it
 * passes, has the store go on to the description. Without a code, the beer is the one given by the
 * caller or one picked in ChooseBeer, and NO_CODE takes the place of the mark. While
 * isRegisterMissing holds, a warning stands instead of the window and scans are dropped.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { isBeerKzEnabledForKz } from '#maintenance/flags/page/beer-kz.ts';
import type { MarkQueue } from '#receipt/host.ts';
import { refusesSale } from '#shared/domain/check-record.ts';
import type { FoundProduct } from '#shared/domain/context.ts';
import { PackagingType } from '#shared/domain/goods.ts';
import { NO_CODE } from '#shared/domain/marks/code-text.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import { useSelector } from '#shared/page/hooks/use-dialog-store.ts';
import { useLatest } from '#shared/page/hooks/use-latest.ts';
import { receiveScans } from '#shared/page/scanner.ts';
import { walkButtons } from '#shared/page/walk-buttons.ts';
import { Button, Flex, Input, Modal, Notification, Text } from '#ui-kit/index.ts';
import type { FRCheckStatus } from '#ui-kit/widgets/mark-status.ts';
import { MarkCheckResult } from '../../../marks-check/views/MarkCheckResult.tsx';
import { Mark } from '../../../marks-editor/Mark.tsx';
import { BEER_KEG_UOM, createKegStore, type PouredBeer } from '../../create-keg-store.ts';
import type { NewKeg } from '../../tap-connection.ts';
import { beerKegsTxt } from '../../texts.ts';
import { useMarkValidation } from '../use-mark-validation.ts';
import styles from './Kegs.module.css';
import { CustomUomScanError, FrWarning, QrBlock, ShowValidationStatus, verdictOf } from './pieces.tsx';

type CheckProps = {
  keg: NewKeg;
  product: PouredBeer;
  validationQueue: MarkQueue;
  /** Gets the reason, when there is one. */
  onRefused: (reason: string) => void;
};

/** Has the focus itself: an impatient Enter, or the scanner's, presses nothing. */
function Calm({ children }: { children: ReactNode }) {
  const view = useRef<HTMLDivElement>(null);
  // The tabIndex of -1 is what lets a div take the focus from code while Tab passes it by.
  useEffect(() => view.current?.focus(), []);
  return (
    <div ref={view} tabIndex={-1} className={styles.check}>
      {children}
    </div>
  );
}

/**
 * The parent keys this by the mark, so another code mounts a new instance: its validation starts
 * afresh and Calm takes the focus again.
 */
function KegCheck({ keg, product, validationQueue, onRefused }: CheckProps) {
  const { mark, markType } = keg;
  // NO_CODE has nothing to validate, so the check is skipped for it, and for each code while
  // isBeerKzEnabledForKz() holds.
  const validation = useMarkValidation({
    validateQueue: validationQueue,
    mark,
    markType,
    packagingType: PackagingType.OnTap.type,
    count: 1,
    uom: BEER_KEG_UOM,
    skipValidation: mark === NO_CODE || isBeerKzEnabledForKz(),
  });
  const verdict = verdictOf(validation);
  const { status, chzCheckResult: record } = validation;
  const isRefusedBySystem = refusesSale(record);
  // The general text steps in when the record gives no description, for instance when the verdict
  // is a refusal but the record itself doesn't refuse the sale. So onRefused has a reason to pass
  // on in that case too.
  const reason = record.description ?? beerKegsTxt('marks-table.empty-errors-message');

  // The effect below depends on these holders and not on the callbacks. A new onRefused or status
  // in a later drawing thus doesn't by itself report the same refusal twice or describe the keg
  // again.
  const refuse = useLatest(() => onRefused(reason));
  const describe = useLatest(() => createKegStore.describe(status));
  // Acts on two verdicts only; while there is neither, the window just shows the state of the
  // check.
  useEffect(() => {
    if (verdict === 'passed') runInBackground(describe.current(), 'Кега не описана');
    if (verdict === 'refused') refuse.current();
  }, [verdict, describe, refuse]);

  return (
    <Calm>
      <Text variant="subtitle">{product.name}</Text>
      {mark !== NO_CODE && <Mark mark={mark} />}
      {isRefusedBySystem ? (
        <MarkCheckResult source={record.source ?? 'CHZ'} mode={record.mode} status="INVALID" description={reason} />
      ) : (
        <ShowValidationStatus mark={mark} frStatus={status as FRCheckStatus} />
      )}
      {verdict === 'refused' && <Text>{beerKegsTxt('create-keg.scan-another')}</Text>}
    </Calm>
  );
}

/** A keg without a code: the cashier says what is in it. */
function ChooseBeer() {
  const [text, setText] = useState('');
  const typed = useLatest(text);
  // Undefined while nothing is typed, which shows no list at all; an empty array means that the
  // search found nothing and brings up the message.
  const [found, setFound] = useState<readonly FoundProduct[]>();
  /** Of what is typed, not of the list that may still belong to an older text. */
  async function chooseFirst() {
    const [first] = await createKegStore.findBeer(text);
    // The search takes time, and the cashier may type on. If Enter was pressed at "lag" and the
    // field says "lage" when the answer comes, the two differ and no beer is chosen.
    if (first && typed.current === text) createKegStore.chooseProduct(first, NO_CODE);
  }
  // Answers may arrive out of order. The cleanup marks the search for the older text as outdated,
  // so a late answer can't overwrite the list for the newer one.
  useEffect(() => {
    let isCurrent = true;
    const search = createKegStore.findBeer(text).then((beers) => isCurrent && setFound(text ? beers : undefined));
    runInBackground(search, 'Пиво не найдено');
    return () => {
      isCurrent = false;
    };
  }, [text]);
  return (
    <Flex
      direction="column"
      gap={8}
      className={styles.beers}
      onKeyDown={(event) => {
        // Only an Enter in the search field, with some text in it, takes the first beer. On a
        // button of the list Enter must keep choosing that very beer, so it goes to walkButtons
        // like the other keys.
        if (event.key === 'Enter' && event.target instanceof HTMLInputElement && text) {
          event.preventDefault();
          runInBackground(chooseFirst(), 'Пиво не найдено');
        } else walkButtons(event);
      }}
    >
      <Text as="label" htmlFor="keg-beer">
        {beerKegsTxt('create-keg.without-code-hint')}
      </Text>
      <Input
        id="keg-beer"
        autoFocus
        inputSize="large"
        placeholder={beerKegsTxt('create-keg.search')}
        value={text}
        onChange={setText}
      />
      {found?.map((beer) => (
        <Button
          key={beer.id}
          view="secondary"
          size="medium"
          fullWidth
          onClick={() => createKegStore.chooseProduct(beer, NO_CODE)}
        >
          {beer.name}
        </Button>
      ))}
      {found?.length === 0 && <Text>{beerKegsTxt('create-keg.nothing-found')}</Text>}
    </Flex>
  );
}

/**
 * True only if the shop is known to have a register, none is set in the local settings and the KZ
 * flag is off. Before the context has arrived, ac is empty and the answer is false, so no warning
 * is shown too early.
 */
function isRegisterMissing(): boolean {
  const { ac } = applicationContextService;
  return ac?.retailHasFR() === true && !ac.localSettings.fr && !isBeerKzEnabledForKz();
}

type Props = Pick<CheckProps, 'validationQueue' | 'onRefused'> & {
  onClose: () => void;
  onDelete?: () => void;
  openSettings: () => void;
  /** What the keg is connected for. */
  beer?: PouredBeer;
};

/** Takes the keg's code from the scanner, and has it checked. */
export function ScanKegMark({ onClose, onDelete, openSettings, beer, ...check }: Props) {
  const { keg, product, problem } = useSelector(createKegStore, (state) => state);
  // Set only when the caller named no beer; with one, the button without a code chooses it at once
  // and no search is needed.
  const [isCodeless, setCodeless] = useState(false);
  const isMissing = isRegisterMissing();

  // Keeps the current beer within reach of the receiver, which then needn't be registered anew
  // when the beer changes.
  const take = useLatest((code: string) => createKegStore.takeCode(code, beer));
  // Otherwise the code would come into the receipt.
  useEffect(
    () =>
      receiveScans((code) => {
        // A scan ends the search by name, even if the code is then dropped in the next line.
        setCodeless(false);
        // Asked again at the moment of the scan, because the receiver outlives the drawing in
        // which isMissing was worked out.
        if (!isRegisterMissing()) runInBackground(take.current(code), 'Код кеги не прочитан');
      }),
    [take],
  );

  // Must stay below the hooks, which React needs in the same order at each drawing. The receiver
  // above therefore stays registered behind the warning too.
  if (isMissing) return <FrWarning openSettings={openSettings} onClose={onClose} />;
  // While the beer is being searched for, closing leads back to the scan hint; from there it
  // closes the window.
  return (
    <Modal
      open
      dataTestId="setKegMark"
      title={beerKegsTxt('create-keg.title')}
      onClose={isCodeless ? () => setCodeless(false) : onClose}
      options={{
        closable: true,
        actionButton: isCodeless ? undefined : null,
        footer: null,
        autoFocusable: true,
      }}
    >
      {isCodeless && !product ? (
        <ChooseBeer />
      ) : (
        <Flex direction="column" alignItems="center" gap={24}>
          {product ? (
            <KegCheck key={keg.mark} {...{ keg, product, ...check }} />
          ) : (
            <Calm>
              <Flex direction="column" alignItems="center" gap={24}>
                {beer && <Text variant="subtitle">{beer.name}</Text>}
                <QrBlock />
                <Text align="center">{beerKegsTxt('create-keg.scan-hint')}</Text>
              </Flex>
            </Calm>
          )}
          {problem && (
            <Notification type="warning">
              {'text' in problem ? problem.text : <CustomUomScanError assortmentName={problem.wrongUnitOf} />}
            </Notification>
          )}
          {!product && (
            <Button
              view="secondary"
              size="medium"
              fullWidth
              testId="keg-without-code"
              onClick={() => (beer ? createKegStore.chooseProduct(beer, NO_CODE) : setCodeless(true))}
            >
              {beerKegsTxt('create-keg.without-code-button')}
            </Button>
          )}
          {onDelete && (
            <Button view="secondary-danger" size="medium" fullWidth testId="dispensing-delete" onClick={onDelete}>
              {beerKegsTxt('dispensing.delete')}
            </Button>
          )}
        </Flex>
      )}
    </Modal>
  );
}
