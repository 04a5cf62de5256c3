/*
 * Holds what is shown while something loads: a layer that covers its parent, a small turning icon
 * and a large turning ring. Both turning marks share one animation and one accessible description,
 * and their keyframes are registered once, when the module loads.
 */
import { sharedUiTxt } from '../../texts/shared-ui-txt.ts';
import { Box, keyframes, styled, tokens } from '../styles/index.ts';
import { Icon } from './Icon.tsx';

const turning = `${keyframes({ '100%': { rotate: '1turn' } })} 1s linear infinite`;
/**
 * There is no end frame: the browser fades from 0 to the opacity the element has anyway.
 */
const appearing = `${keyframes({ '0%': { opacity: 0 } })} 200ms`;

/** Covers its positioned parent while that waits. */
export const Overlay = styled('div', {
  position: 'absolute',
  top: 0,
  bottom: 0,
  left: 0,
  zIndex: 999,
  display: 'flex',
  justifyContent: 'center',
  w: '100%',
  minW: 690,
  background: tokens.color.backgroundOverlay,
  animation: appearing,
});

/**
 * A function, so the text is looked up at each render and not once at import.
 */
const waits = () => ({ role: 'img', 'aria-label': sharedUiTxt('loader.loading-indicator') });

export function Loader() {
  return (
    <Box {...waits()} css={{ w: 20, h: 20, color: tokens.color.textLink, animation: turning }}>
      <Icon name="loaderIcon" style={{ display: 'block', width: '100%', height: '100%' }} />
    </Box>
  );
}

/**
 * Only the top side of the ring has another colour, which makes the turning visible. The outer box
 * carries the role and stands still.
 */
export function Spinner() {
  return (
    <Box {...waits()} data-test="spinner">
      <Box
        css={{
          boxSizing: 'border-box',
          w: 96,
          h: 96,
          border: `8px solid ${tokens.spinner.shadow}`,
          borderTopColor: tokens.color.textLink,
          borderRadius: tokens.borderRadius.circle,
          animation: turning,
        }}
      />
    </Box>
  );
}
