/*
 * The pieces from which the bonus window is put together. They keep no state: each draws its
 * props, with points going through `formatDecimal` and `getBonusWordForm` and sums through
 * `priceInText`. A missing number counts as 0.
 */
import { formatDecimal } from '#shared/format/number.ts';
import { priceInText } from '#shared/format/price.ts';
import { Flex, Spinner, Text } from '../../legacy/primitives/index.ts';
import { Box, tokens } from '../../legacy/styles/index.ts';
import { uikitTxt } from '../texts/uikit-txt.ts';
import type { TransactionKind } from './store.ts';
import { getBonusWordForm } from './word-forms.ts';

const secondary = { color: tokens.color.textSecondary };
const primary = { color: tokens.color.textPrimary };

/** The points that are earned or written off. */
export function BonusText({ transaction, bonuses = 0 }: { transaction: TransactionKind; bonuses?: number }) {
  // Covers a missing count as well, through the default. Both branches carry the same test id, so
  // a test finds the element whichever is drawn.
  if (bonuses === 0) {
    return (
      <Text variant="totalPrice" css={secondary} data-test="bonus-transaction-radio">
        {uikitTxt('bonus-view.unavailable-text')}
      </Text>
    );
  }
  // 500 points read "-500 баллов" when spent and "+500 баллов" when earned. The element with the
  // test id holds the number alone, without sign or word.
  return (
    <span>
      <Text variant="totalPrice">{transaction === 'SPEND' ? '-' : '+'}</Text>
      <Text variant="totalPrice" data-test="bonus-transaction-radio">
        {formatDecimal(bonuses)}
      </Text>
      <Text variant="totalPrice"> {getBonusWordForm(bonuses)}</Text>
    </span>
  );
}

/**
 * Unlike `BonusText`, it writes 0 as a number, since an empty balance is still a balance.
 */
export function BonusInfo({ countBonus = 0, label }: { countBonus?: number; label: string }) {
  return (
    <Flex direction="column" backgroundColor="transparent" css={{ g: 8, flexShrink: 0, whiteSpace: 'nowrap' }}>
      <Text variant="fieldLabel" css={secondary}>
        {label}
      </Text>
      <Text variant="textRegular" css={primary}>
        {formatDecimal(countBonus)} {getBonusWordForm(countBonus)}
      </Text>
    </Flex>
  );
}

/**
 * An empty or null phone leaves out its line. `anywhere` lets a long name without spaces break
 * instead of widening the column.
 */
export function CounterpartyInfo({ counterparty }: { counterparty: { name: string; phone?: string | null } }) {
  return (
    <Flex direction="column" backgroundColor="transparent" css={{ g: 4, overflowWrap: 'anywhere' }}>
      <Text variant="fieldLabel" css={secondary}>
        {uikitTxt('bonus-view.counterparty-info-buyer')}
      </Text>
      <Text variant="textRegular" css={primary}>
        {counterparty.name}
      </Text>
      {counterparty.phone && (
        <Text variant="textRegular" css={primary}>
          {counterparty.phone}
        </Text>
      )}
    </Flex>
  );
}

type TotalProps = {
  transaction: TransactionKind;
  /** Both in kopecks. */
  price?: number;
  /**
   * The sum before discounts, which is drawn when points are spent and ignored when they are
   * earned.
   */
  subAmount?: number;
};

/**
 * For spending, a `subAmount` of 100 000 is struck through above a `price` of 90 000. For earning
 * there is one sum, still `price`, but under the label for the sum without discounts, so the
 * caller must pass that sum as `price`. Its test id is `sum-with-discount` in both cases.
 */
export function Total({ transaction, price = 0, subAmount = 0 }: TotalProps) {
  const isEarned = transaction === 'EARN';
  return (
    <Flex direction="column" align="center" backgroundColor="transparent" css={{ mb: 50 }}>
      <Text variant="fieldLabel" css={secondary}>
        {uikitTxt(isEarned ? 'bonus-view.total-amount-without-discounts' : 'bonus-view.total-with-discount')}
      </Text>
      {!isEarned && (
        <Text css={{ ...secondary, textDecoration: 'line-through' }} data-test="sum-without-discount">
          {priceInText(subAmount)}
        </Text>
      )}
      <Text variant="totalPrice" data-test="sum-with-discount">
        {priceInText(price)}
      </Text>
    </Flex>
  );
}

/** In the middle of its positioned parent. */
export const Preloader = () => (
  <Box css={{ position: 'absolute', top: '50%', left: '50%', transform: 'translate(-50%, -50%)' }}>
    <Spinner />
  </Box>
);
