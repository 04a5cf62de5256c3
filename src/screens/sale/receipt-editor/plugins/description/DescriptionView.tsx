/*
 * Fills the product summary from the session: names, codes and picture from the product, price and
 * quantity from the position as it stands.
 */
import { Decimal } from '#shared/domain/decimal.ts';
import { toKopecks } from '#shared/domain/money.ts';
import type { SlotProps } from '../../session/plugin.ts';
import { ProductSummary } from './ProductSummary.tsx';

export function DescriptionView({ ctx, position, services }: SlotProps<object, never>) {
  // Only what goes beyond stockQuantity is taken off the stock: with stock 10, stockQuantity 2 and
  // quantity 5, 10 − (5 − 2) = 7 is left.
  const { stock, stockQuantity = new Decimal(0) } = ctx;
  const { name, code, article, uom, image } = ctx.product.imprint;
  return (
    <ProductSummary
      name={name}
      code={code}
      article={article}
      unit={uom}
      stock={stock?.minus(position.counter.quantity.minus(stockQuantity)).toNumber()}
      price={toKopecks(position.price)}
      imageSrc={image?.miniature}
      loadImage={services.loadImage}
      truncateName
    />
  );
}
