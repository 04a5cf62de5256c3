import type { ReactNode } from 'react';
import { loadImage } from '#api/page/http-client.ts';
import { formatDecimal } from '#shared/format/number.ts';
import { searchAnew } from '#shared/page/focus.ts';
import { useDocumentKeyDown } from '#shared/page/hooks/use-document-key-down.ts';
import { Lightbox } from '#ui-kit/legacy/dialogs/index.ts';
import { GoodsBlock } from '#ui-kit/legacy/goods/index.ts';
import { uikitTxt } from '#ui-kit/widgets/texts/uikit-txt.ts';
import styles from './Dispensing.module.css';

const ID = 'setKegMark';

type Props = {
  /** Of one of `count`, as a text. */
  price: string;
  count: number;
  title: string;
  imageUrl?: string;
  subtitle?: ReactNode;
  /** Without it there is nothing to confirm yet. */
  textButton?: string;
  besideButton?: ReactNode;
  onSubmit: () => void;
  /** Only for a position that is there. */
  onDelete?: () => void;
  onClose: () => void;
  actionButton: ReactNode;
  closeButton?: ReactNode;
  children: ReactNode;
};

/** The window for beer on tap, with its keys: Enter confirms, Delete deletes, a number says how much. */
export function AddAssortmentOnTapLightbox(props: Props) {
  const { price, count, title, imageUrl, subtitle, textButton, onSubmit, onDelete, children } = props;
  useDocumentKeyDown((event) => {
    const target = event.target as Element;
    if (!target.closest(`#${ID}`)) return;
    // The scanner's reader holds the key back and writes it where the focus is by then.
    if (/^[\d,.]$/.test(event.key) && !target.matches(':read-write')) {
      return searchAnew(document.querySelector<HTMLInputElement>(`#${ID} [name=count]`));
    }
    if (event.defaultPrevented) return;
    const isEnter = event.key === 'Enter' && !event.ctrlKey && !target.closest('button');
    const action = isEnter ? onSubmit : event.key === 'Delete' ? onDelete : undefined;
    if (!action) return;
    event.preventDefault();
    action();
  });
  return (
    <Lightbox
      id={ID}
      closeByOutsideClick
      title={uikitTxt('add-assortment-on-tap-lightbox.title')}
      textButton={textButton}
      besideButton={props.besideButton}
      onConfirm={onSubmit}
      onClose={props.onClose}
      actionButton={props.actionButton}
      closeButton={props.closeButton}
    >
      <div className={styles.content}>
        <GoodsBlock
          count={formatDecimal(count)}
          price={price}
          title={title}
          imageUrl={imageUrl}
          loadImage={loadImage}
          subtitle={subtitle}
        />
        {children}
      </div>
    </Lightbox>
  );
}
