import { tokens } from '../styles/index.ts';
import { Text } from './Text.ts';

export function Tag({ tag }: { tag: string }) {
  return (
    <Text
      variant="fieldLabel"
      title={tag}
      css={{
        display: 'inline-block',
        boxSizing: 'border-box',
        maxW: '100%',
        h: 24,
        px: 8,
        overflow: 'hidden',
        borderRadius: tokens.borderRadius.tag,
        background: tokens.tag.background,
        color: tokens.tag.textColor,
        lh: '24px',
        textOverflow: 'ellipsis',
        whiteSpace: 'nowrap',
      }}
    >
      {tag}
    </Text>
  );
}
