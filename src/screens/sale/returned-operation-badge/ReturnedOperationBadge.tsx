/*
 * Draws a small frameless warning badge with a return icon and its text, taking no props.
 */
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { Badge, Icon } from '#ui-kit/index.ts';
import { demandTxt } from '../texts/demand-txt.ts';

export const ReturnedOperationBadge = () => (
  <Badge size="small" type="warning" frameless>
    <Icon data={Icons.Return16} size={16} /> {demandTxt('returned-operation-badge.returned-text')}
  </Badge>
);
