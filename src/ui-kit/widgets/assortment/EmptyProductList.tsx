/*
 * Shows an icon, a title and, where creation is allowed, a button for a product list with nothing
 * in it. The caller decides when the list counts as empty and what the button does.
 */
import { Button } from '../../button/index.ts';
import { Flex, Icon, Text } from '../../legacy/primitives/index.ts';
import { tokens } from '../../legacy/styles/index.ts';
import { uikitTxt } from '../texts/uikit-txt.ts';

/**
 * Leaving out allowCreateAssortment hides the button, yet the callback is required in either case.
 */
type Props = { allowCreateAssortment?: boolean; onCreateAssortment: () => void };

export function EmptyProductList({ allowCreateAssortment, onCreateAssortment }: Props) {
  return (
    <Flex
      direction="column"
      align="center"
      backgroundColor="transparent"
      css={{ g: 16, p: 40, color: tokens.color.textSecondary, textAlign: 'center' }}
    >
      <Icon name="emptyBig" />
      <Text variant="goodsTitle">{uikitTxt('product-list.empty-state-title')}</Text>
      {allowCreateAssortment && (
        <Button testId="assortments-empty-btn-add" onClick={() => onCreateAssortment()}>
          {uikitTxt('product-list.create-button')}
        </Button>
      )}
    </Flex>
  );
}
