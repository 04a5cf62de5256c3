import { Badge, Flex } from '#ui-kit/index.ts';

/** Beside the maker's name in the choice of fiscal registers. */
export const VikiVendorBadges = () => (
  <Flex gap={4}>
    <Badge type="notice" size="tiny" dataTestId="viki-vendor-badge-beta">
      Beta
    </Badge>
    <Badge type="success" size="tiny" dataTestId="viki-vendor-badge-ts-piot">
      ТС ПИоТ
    </Badge>
  </Flex>
);
