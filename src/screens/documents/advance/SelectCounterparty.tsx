/*
 * Draws one button with two faces: the chosen customer's name, or an invitation to choose. Both
 * lead to the same `handleClick`, so a choice already made can be changed. Whether there is a
 * `name` decides the colour and the content together.
 */
import { Button, Flex, Text } from '#ui-kit/index.ts';
import { Icon } from '#ui-kit/legacy/primitives/index.ts';
import { TextWithIcon } from '#ui-kit/widgets/small/index.ts';
import { advanceTxt } from './state/index.ts';
import { spread } from './styles.ts';

/** Names the customer, and leads to the choice of another. */
export function SelectCounterparty({ name = '', handleClick }: { name?: string; handleClick: () => void }) {
  // HTML allows only phrasing content inside a button, so the row within is a `span`.
  return (
    <Button
      fullWidth
      size="big"
      view={name ? 'primary' : 'secondary'}
      className={spread()}
      testId="select-counterparty"
      onClick={() => handleClick()}
    >
      <Flex as="span" alignItems="center" justifyContent="space-between" gap={16}>
        {name ? (
          <>
            <TextWithIcon iconName="customer">{advanceTxt('payment-modal.customer-label')}</TextWithIcon>
            <Text variant="body-s" ellipsis color="inherit">
              {name}
            </Text>
          </>
        ) : (
          <>
            <Icon name="customer" style={{ color: 'var(--color-text-secondary)' }} />
            {advanceTxt('select-counterparty.customer-label')}
          </>
        )}
      </Flex>
    </Button>
  );
}
