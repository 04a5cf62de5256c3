/*
 * Lays a product out in one row: picture, name with code and article, price, and the stock when
 * there is one. It is display only: everything comes in through props, even the function that
 * loads the picture, so it needs no editor session.
 */
import { formatQuantity } from '#shared/format/number.ts';
import { priceInText } from '#shared/format/price.ts';
import { Image, type LoadImage } from '#ui-kit/image/index.ts';
import { Flex, Text } from '#ui-kit/index.ts';
import { receiptEditorTxt } from '../../texts.ts';
import styles from './ProductSummary.module.css';

type Props = {
  name: string;
  code?: string;
  article?: string;
  /**
   * Printed after the stock, so without a stock it is not shown.
   */
  unit?: string;
  /** What will be left; absent when nobody counts it. */
  stock?: number;
  /** In kopecks. */
  price: number;
  imageSrc?: string;
  loadImage: LoadImage;
  /** Two lines at most. */
  truncateName?: boolean;
};

/**
 * The stock is compared with undefined and not tested for truth, so a stock of 0 is still shown;
 * below zero it takes the danger colour. A name cut short by truncateName can still be read whole
 * in its title.
 */
export function ProductSummary(props: Props) {
  const { name, code, article, unit, stock, price, imageSrc, loadImage, truncateName } = props;
  // A missing or empty code or article leaves a falsy entry that the filter drops. The dot
  // therefore stands only between two real parts, and with neither of them the line is not drawn.
  const details = [
    code && receiptEditorTxt('description.code', { code }),
    article && receiptEditorTxt('description.article', { article }),
  ].filter(Boolean);
  return (
    <Flex gap={16} alignItems="center" className={styles.summary}>
      <Image
        src={imageSrc}
        loadImage={loadImage}
        fallbackSrc={Image.FALLBACKS.product}
        width={72}
        height={72}
        className={styles.picture}
      />
      <div className={styles.text}>
        <Text variant="header3" title={name} className={truncateName ? styles.truncated : undefined}>
          {name}
        </Text>
        {details.length > 0 && (
          <Text variant="caption-s" className={styles.secondary}>
            {details.join(' · ')}
          </Text>
        )}
      </div>
      <Flex direction="column" alignItems="flex-end" shrink={0}>
        <Text variant="caption-s" className={styles.secondary}>
          {receiptEditorTxt('description.price')}
        </Text>
        <Text variant="body-m" whiteSpace="nowrap">
          {priceInText(price)}
        </Text>
      </Flex>
      {stock !== undefined && (
        <Flex direction="column" alignItems="flex-end" shrink={0}>
          <Text variant="caption-s" className={styles.secondary}>
            {receiptEditorTxt('description.stock')}
          </Text>
          <Text variant="body-m" color={stock < 0 ? 'var(--color-danger-text)' : undefined}>
            {formatQuantity(stock)} {unit}
          </Text>
        </Flex>
      )}
    </Flex>
  );
}
