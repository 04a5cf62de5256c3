import { wordsForCashier } from '#shared/errors/for-cashier.ts';
import { pictures } from '#ui-kit/images/pictures.ts';
import { Flex, Text } from '#ui-kit/index.ts';

/** Why the device was not connected: in its own words, when they are meant for people. */
export const DeviceError = ({ alt, error }: { alt: string; error: Error | null }) =>
  error && (
    <Flex role="alert" gap={12} alignItems="center">
      <img src={pictures['payment-modal-alert-error.svg']} alt={alt} width={32} height={32} />
      <Text variant="body-s">{wordsForCashier(error)}</Text>
    </Flex>
  );
