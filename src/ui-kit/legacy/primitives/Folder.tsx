/*
 * Draws the rows of a folder list: one that opens a folder and one, for the open folder, that
 * leads back. Both are the same container turned into a button and share the name's style. They
 * keep no state; a click just calls the caller's function.
 */
import { keepFocus } from '../../keep-focus.ts';
import { styled, tokens } from '../styles/index.ts';
import { Icon } from './Icon.tsx';
import { Text } from './Text.ts';

/** One row of the folder list. */
export const FolderContainer = styled('div', {
  display: 'flex',
  alignItems: 'center',
  g: 12,
  boxSizing: 'border-box',
  w: '100%',
  minH: 56,
  m: 0,
  p: [8, 16],
  border: 'none',
  borderBottom: `1px solid ${tokens.color.delimiter}`,
  background: tokens.color.backgroundDefault,
  color: tokens.color.textPrimary,
  font: 'inherit',
  textAlign: 'left',
  cursor: 'pointer',
  '&:hover': { background: tokens.color.backgroundHover },
});

/**
 * `type: 'button'` keeps a click from submitting a form around the list, and the negative
 * `tabIndex` takes the rows out of the tab order.
 */
const row = { as: 'button', type: 'button', tabIndex: -1, onMouseDown: keepFocus } as const;
/**
 * `minW: 0` lets the name shrink below its content's width, and a long word breaks instead of
 * pushing the icon out.
 */
const nameStyle = { flex: 1, minW: 0, overflowWrap: 'anywhere' } as const;

export function Folder({ name, selectFolder }: { name: string; selectFolder: () => void }) {
  return (
    <FolderContainer {...row} data-test="folders-item" onClick={() => selectFolder()}>
      <Icon name="folder" style={{ color: tokens.color.textSecondary }} />
      <Text variant="goodsTitle" css={nameStyle}>
        {name}
      </Text>
      <Icon name="arrowRight" />
    </FolderContainer>
  );
}

/** The open folder; leads back to its parent. */
export function SelectedFolder({ name, goPreviousFolder }: { name: string; goPreviousFolder: () => void }) {
  return (
    <FolderContainer {...row} data-test="folders-back" title="Escape" onClick={() => goPreviousFolder()}>
      <Icon name="arrowLeftFull" />
      <Text variant="folderTitle" css={{ ...nameStyle, textAlign: 'center' }}>
        {name}
      </Text>
    </FolderContainer>
  );
}
