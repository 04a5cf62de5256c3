/*
 * Holds the styled elements of the advance dialog: the list to choose a counterparty from, the
 * messages for success and failure, and the rows of buttons. The error message is built on the
 * success one, so a change to the latter's layout shows in both.
 */
import { css, styled, tokens } from '#ui-kit/legacy/styles/index.ts';

/** The button's caption takes its whole width. */
export const spread = css({ '& > span': { flex: 1, minW: 0 } });

export const SDepositAdvanceModalContent = styled('div', { p: 4 });

/**
 * As a flex item it may shrink below its content thanks to the zero minimum height; without that a
 * long list would stretch it instead of scrolling.
 */
export const SListContainer = styled('div', { flex: 1, minH: 0, mt: 12, overflowY: 'auto' });
export const SCounterpartyList = styled('ul', { m: 0, p: 0, listStyle: 'none' });
/**
 * The focus outline is drawn inwards, since the scrolling container would cut off one that stands
 * out at its edges.
 */
export const SCounterpartyListItem = styled('li', {
  display: 'flex',
  justifyContent: 'space-between',
  p: 12,
  borderBottom: `1px solid ${tokens.color.borderDefault}`,
  cursor: 'pointer',
  '&:last-child': { borderBottom: 'none' },
  '&:hover': { background: tokens.color.backgroundHover },
  '&:focus-visible': { outline: 'var(--focus-outline)', outlineOffset: -3 },
});
export const SRecordTextContainer = styled('div', { w: '40%' });
/**
 * The ellipsis needs these three together.
 */
export const SRecordText = styled('div', { overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' });

export const SSuccessMessageContainer = styled('div', {
  display: 'flex',
  flexDirection: 'column',
  alignItems: 'center',
  g: 16,
  color: tokens.color.textSecondary,
  textAlign: 'center',
});
export const SReceiptButtonContainer = styled('div', { display: 'flex', justifyContent: 'center', mt: 24 });
/**
 * An error's text may hold a long unbroken string, which has to wrap anywhere to stay inside.
 */
export const SErrorMessageContainer = styled(SSuccessMessageContainer, { overflowWrap: 'anywhere' });
export const SActionButtonsContainer = styled('div', { display: 'flex', justifyContent: 'center', g: 16, mt: 24 });
