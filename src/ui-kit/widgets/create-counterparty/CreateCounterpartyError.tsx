/*
 * Shows the reason of a failed creation under a fixed title and holds no state: the message and
 * the retry both come from its caller.
 */
import { Button } from '../../button/index.ts';
import { Flex, Icon, Text } from '../../legacy/primitives/index.ts';
import { uikitTxt } from '../texts/uikit-txt.ts';
import styles from './CreateCounterparty.module.css';

type Props = { message: string; createCounterparty: () => void };

/** Why the customer wasn't created; the button tries again. */
export function CreateCounterpartyError({ message, createCounterparty }: Props) {
  // The button takes the focus as soon as it appears, so Enter alone repeats the attempt with the
  // data already in the store.
  return (
    <Flex direction="column" align="center" css={{ g: 24, textAlign: 'center' }}>
      <Icon name="warning" />
      <Flex direction="column" css={{ g: 8 }}>
        <Text variant="smsConfirmationTitle">{uikitTxt('create-counterparty.loyalty-program-registration-error')}</Text>
        <Text variant="goodsTitle">{message}</Text>
      </Flex>
      <Button autoFocus size="medium" view="primary" className={styles.createButton} onClick={createCounterparty}>
        {uikitTxt('create-counterparty.create-button')}
      </Button>
    </Flex>
  );
}
