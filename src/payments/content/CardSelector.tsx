/*
 * Offers a choice between a personal and a corporate card and reports the chosen `CardType`
 * through `onSelect`. `CardSelector` puts the keyboard focus on the first item, and each
 * `CardItem` answers to a click, Enter or Space alike. Nothing is remembered here: the caller acts
 * on the choice.
 */
import { type KeyboardEvent, useEffect, useRef } from 'react';
import { Icon, Text } from '#ui-kit/index.ts';
import { paymentTxt } from '../texts.ts';
import styles from './CardSelector.module.css';
import { CardType } from './card-type.ts';
import { PAYMENT_TYPE_ICONS } from './payment-type-icons.ts';

type ItemProps = {
  id: CardType;
  text: string;
  /**
   * Taken from the props of `Icon`, so it follows when that component changes what it accepts.
   */
  icon: Parameters<typeof Icon>[0]['data'];
  dataTest: string;
  onSelect: (cardType: CardType) => void;
};

export function CardItem({ id, text, icon, dataTest, onSelect }: ItemProps) {
  const selectByKey = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' && event.key !== ' ') return;
    // Keeps Space from scrolling the page.
    event.preventDefault();
    onSelect(id);
  };
  return (
    // biome-ignore lint/a11y/useSemanticElements: a button would choose once more on its own at Enter
    <div
      role="button"
      id={String(id)}
      data-test={dataTest}
      tabIndex={0}
      className={styles.item}
      onClick={() => onSelect(id)}
      onKeyDown={selectByKey}
    >
      <Icon data={icon} size={24} aria-hidden="true" />
      <Text>{text}</Text>
    </div>
  );
}

/** What the Uzbek register wants to know before a card payment. */
export function CardSelector({ onSelect }: { onSelect: (cardType: CardType) => void }) {
  const list = useRef<HTMLDivElement>(null);
  // Runs once after mounting, so a later render doesn't pull the focus back. The personal card
  // gets it, being first in the markup.
  useEffect(() => list.current?.querySelector<HTMLElement>('[role=button]')?.focus(), []);
  return (
    <div ref={list}>
      <CardItem
        id={CardType.personal}
        text={paymentTxt('card-selector.personal-card-label')}
        icon={PAYMENT_TYPE_ICONS.NonCash}
        dataTest="personal-card"
        onSelect={onSelect}
      />
      <CardItem
        id={CardType.corporate}
        text={paymentTxt('card-selector.corporate-card-text')}
        icon={PAYMENT_TYPE_ICONS.Mixed}
        dataTest="corporate-card"
        onSelect={onSelect}
      />
    </div>
  );
}
