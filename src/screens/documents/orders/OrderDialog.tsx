/*
 * Shows one order in a modal window: the buyer and state, then the positions, the totals and the
 * buttons. The texts come ready in order, so nothing is counted here. A sale is asked for in two
 * ways that end in the same onDemand: by Enter, through the key handler on the window's container,
 * and by CustomerOrderButtons.
 */
import { useState } from 'react';
import { finishByEnter } from '#shared/page/finish-by-enter.ts';
import type { LoadImage } from '#ui-kit/image/index.ts';
import { Modal, Text } from '#ui-kit/index.ts';
import { CustomerOrderButtons } from '../customer-order/index.ts';
import { Counterparty } from './Counterparty.tsx';
import { OrderPosition } from './OrderPosition.tsx';
import styles from './Orders.module.css';
import { StateBadge } from './StateBadge.tsx';
import type { OrderDetails } from './state.ts';
import { orderTxt } from './texts.ts';

type Props = { order: OrderDetails; loadImage: LoadImage; onDemand: () => void; onClose: () => void };

/** One order with all that was ordered. Enter sells it. */
export function OrderDialog({ order, loadImage, onDemand, onClose }: Props) {
  // Held in state and not in a ref, because the element exists only after the first render.
  // Storing it renders the rows again, and only then do they get it as imageRoot; on the first
  // pass they get null.
  const [list, setList] = useState<Element | null>(null);
  const { name, moment, state, counterparty, description, positions, amount, prepaid, toPay } = order;
  // An empty prepaid text leaves its line out, so there are two or three pairs. Their order is the
  // order on the screen, and each label serves as text key, React key and data-test.
  const totals = [
    ['order-dialog.sum', amount],
    ...(prepaid ? ([['order-dialog.prepaid', prepaid]] as const) : []),
    ['order-dialog.to-pay', toPay],
  ] as const;
  return (
    <Modal
      open
      title={orderTxt('order-dialog.title', { name })}
      dataTestId="order-dialog"
      onClose={onClose}
      options={{
        width: 760,
        closable: true,
        actionButton: null,
        footer: null,
        containerProps: { onKeyDown: finishByEnter(onDemand) },
      }}
    >
      <div className={styles.facts}>
        <Counterparty value={counterparty} />
        <span className={styles.secondary}>{moment}</span>
        <StateBadge value={state} />
      </div>
      {description && <Text variant="body-s">{description}</Text>}
      <div ref={setList} className={styles.ordered}>
        <table className={styles.positions}>
          <tbody>
            {positions.map((position, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the rows of an open order never change places
              <OrderPosition key={index} position={position} loadImage={loadImage} imageRoot={list} />
            ))}
          </tbody>
        </table>
      </div>
      <dl className={styles.totals}>
        {totals.map(([label, sum]) => (
          <div key={label}>
            <dt>{orderTxt(label)}</dt>
            <dd data-test={label}>{sum}</dd>
          </div>
        ))}
      </dl>
      <CustomerOrderButtons isMainOperationAvailable={false} onDemand={onDemand} />
    </Modal>
  );
}
