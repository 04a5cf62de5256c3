import { pictures } from '#ui-kit/images/pictures.ts';
import { Flex, Text } from '#ui-kit/index.ts';

/** Why the device was not connected, in its service's own words. */
export const DeviceError = ({ alt, error }: { alt: string; error: Error | null }) =>
  error?.message && (
    <Flex role="alert" gap={12} alignItems="center">
      <img src={pictures['payment-modal-alert-error.svg']} alt={alt} width={32} height={32} />
      <Text variant="body-s">{error.message}</Text>
    </Flex>
  );
