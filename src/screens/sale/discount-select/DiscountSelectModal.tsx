/*
 * Lets the cashier enter a discount as a percent or as an amount and shows the price that is left.
 * Values, limits and errors are kept in the model's stores: the dialog feeds them with its props
 * and with what is typed, and draws what they hold. The result comes back through
 * selectDiscountFx, whose handler is set here and calls onSelectDiscount. As the stores belong to
 * the module and not to the component, they are set up on mount and released on unmount.
 */
import { clsx } from 'clsx';
import { useUnit } from 'effector-react';
import { useLayoutEffect } from 'react';
import { formatPercent } from '#shared/format/number.ts';
import { priceInText } from '#shared/format/price.ts';
import { KeyboardKeys } from '#shared/keyboard/keys.ts';
import { useDocumentKeyDown } from '#shared/page/hooks/use-document-key-down.ts';
import { pictures } from '#ui-kit/images/pictures.ts';
import { Text } from '#ui-kit/index.ts';
import { Modal, ModalSubmitButton } from '#ui-kit/legacy/dialogs/index.ts';
import { PercentInput, PriceInput } from '#ui-kit/legacy/number-input/index.ts';
import segment from '#ui-kit/segment/Segment.module.css';
import { demandTxt } from '../texts/demand-txt.ts';
import styles from './DiscountSelectModal.module.css';
import * as model from './model.ts';

type Props = {
  /** All sums in kopecks. */
  requiredSum: number;
  /**
   * Goes to the model and to the amount field as its highest price, while requiredSum is only
   * shown under the title.
   */
  subAmount: number;
  /** In percent of the receipt. */
  maxDiscount: number;
  /** Some of them bear no discount, and the store would allow more. */
  isLimitedByGoods?: boolean;
  /**
   * Read once, on mount; a later change has no effect on an open dialog.
   */
  initialDiscount: model.ReceiptDiscount;
  onClose: () => void;
  /**
   * Called by the button in the title and by the Delete key. The dialog does not close itself
   * after it, which is left to the caller.
   */
  onClearDiscount: () => void;
  /**
   * The kind tells how to read the value: 10 is ten percent with PERCENT, and ten kopecks with
   * AMOUNT.
   */
  onSelectDiscount: (value: number, type: model.DiscountKind) => void;
};

/**
 * The key handler looks for this id among the ancestors of the event's target, so it has to be the
 * one the Modal gets.
 */
const ID = 'discount-select-modal';

/**
 * The order of the radio buttons, each with the key of its label.
 */
const KINDS = [
  ['PERCENT', 'discount-select-modal.percentage-label'],
  ['AMOUNT', 'discount-select-modal.amount-label'],
] as const;

/** One discount for the whole receipt. */
export function DiscountSelectModal(props: Props) {
  const { requiredSum, subAmount, maxDiscount, initialDiscount, onClose, onClearDiscount, onSelectDiscount } = props;
  const [type, percent, amount, notEmpty, receiptAmount, isInvalid, isErrorVisible] = useUnit([
    model.$discountType,
    model.$discountPercent,
    model.$discountAmount,
    model.$discountNotEmpty,
    model.$receiptAmount,
    model.$invalid,
    model.$validationErrorVisible,
  ]);

  // Without a dependency list this runs after every render, so the effect always calls the latest
  // onSelectDiscount and not the one from the first render.
  useLayoutEffect(() => {
    model.selectDiscountFx.use(({ value, type: chosen }) => onSelectDiscount(value, chosen));
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the dialog begins with what it opens with
  useLayoutEffect(() => {
    // A layout effect runs before the browser paints, so values from an earlier opening are not
    // seen.
    model.initialize({ subAmount, maxDiscount, discount: initialDiscount });
    return () => model.unmount();
  }, []);
  // Runs on mount too, after initialize, because effects run in the order they are written. Later
  // it brings in new limits while the dialog is open, for example when a product is scanned, and
  // leaves the typed value alone.
  useLayoutEffect(() => {
    model.limitsChanged({ subAmount, maxDiscount });
  }, [subAmount, maxDiscount]);

  useDocumentKeyDown((event) => {
    // A question over the dialog has its own keys.
    if (!(event.target as Element).closest(`#${ID}`)) return;
    // Compared by key and not by code, so that Enter on the number pad works too.
    if (event.key === 'Enter') model.selectDiscount();
    else if (event.code === KeyboardKeys.Delete) onClearDiscount();
    else return;
    // The dialog may be gone by now, and another field has the focus.
    event.preventDefault();
  });

  // Shared by the percent and the amount input. These are different components, so a change of
  // kind mounts a new one and autoFocus puts the cursor there again: one can go on typing after a
  // click on a radio button.
  const field = {
    testId: 'discount-input',
    tabIndex: 2,
    placeholder: '0',
    inputSize: 'large' as const,
    autoFocus: true,
    isError: isInvalid && isErrorVisible,
  };
  return (
    <Modal
      id={ID}
      title={demandTxt('discount-select-modal.title')}
      closeButton
      onClose={onClose}
      subheader={
        <Text variant="body-s" dataTestId="total-pay">
          {demandTxt('discount-select-modal.subtotal-label')} {priceInText(requiredSum)}
        </Text>
      }
      actionButton={
        notEmpty && (
          <button
            type="button"
            data-log-id="clear-discount"
            tabIndex={-1}
            className={styles.clear}
            title="Ctrl+Delete"
            onClick={() => onClearDiscount()}
          >
            <img src={pictures['product-grid-remove.svg']} alt="clear" />
          </button>
        )
      }
    >
      <div className={styles.content}>
        <div
          role="radiogroup"
          aria-label={demandTxt('discount-select-modal.title')}
          tabIndex={1}
          className={clsx(segment.row, segment.fullWidth, styles.kinds)}
          data-test="discount-type-radio-group"
          onKeyDown={(event) => {
            // The radio buttons are out of the Tab order and the group takes the focus for them,
            // so Space has to be handled here. With two kinds a flip is enough; the browser's own
            // action for Space, such as scrolling, is held back.
            if (event.code !== KeyboardKeys.Space) return;
            event.preventDefault();
            model.flipDiscountType();
          }}
        >
          {KINDS.map(([value, text]) => (
            <label
              key={value}
              className={clsx(segment.segment, segment.small, styles.kind)}
              data-test="discount-type-radio"
            >
              <input
                type="radio"
                name="discount-type"
                tabIndex={-1}
                value={value}
                checked={type === value}
                onChange={model.discountRadioClicked}
              />
              {demandTxt(text)}
            </label>
          ))}
        </div>
        <div className={styles.value}>
          {type === 'PERCENT' ? (
            <>
              <PercentInput
                {...field}
                key="percent"
                ariaLabel={demandTxt('discount-select-modal.percentage-label')}
                value={percent}
                onChange={model.discountPercentChanged}
              />
              <Text variant="header3" dataTestId="discount-percent-type">
                %
              </Text>
            </>
          ) : (
            <PriceInput
              {...field}
              key="amount"
              ariaLabel={demandTxt('discount-select-modal.amount-label')}
              maxPrice={subAmount}
              value={amount}
              onChange={model.discountAmountChanged}
            />
          )}
        </div>
        {isInvalid && isErrorVisible && (
          <Text role="alert" variant="caption-s" color="var(--color-danger-text)" dataTestId="discount-error">
            {demandTxt(
              `discount-select-modal.${props.isLimitedByGoods ? 'limited-by-goods' : 'discount-error-message'}`,
              {
                maxDiscount: formatPercent(maxDiscount),
              },
            )}
          </Text>
        )}
        <Text variant="header3" dataTestId="price-with-discount">
          {demandTxt('discount-select-modal.price-with-discount-heading')} {priceInText(receiptAmount)}
        </Text>
      </div>
      <ModalSubmitButton id="select-discount-btn" tabIndex={-1} onClick={model.selectDiscount}>
        {demandTxt('discount-select-modal.save-button')}
      </ModalSubmitButton>
    </Modal>
  );
}
