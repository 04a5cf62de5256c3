import type { ComponentProps, ReactElement } from 'react';
import { loadImage } from '#api/page/http-client.ts';
import { logger, runInBackground } from '#shared/logger/logger.ts';
import { plugins } from './plugins/plugins.ts';
import { ReceiptEditor } from './ReceiptEditor.tsx';
import type { ReceiptEditorContext } from './session/plugin.ts';
import { type ReceiptEditorOptions, ReceiptEditorSession } from './session/session.ts';

const services = { loadImage };

/**
 * Opens the editor and answers what to show. A position that needs no input is saved without showing anything. Nothing
 * is answered when the editor can't be opened: then no callback comes either.
 */
export function openReceiptEditor(
  options: ReceiptEditorOptions,
): ReactElement<ComponentProps<typeof ReceiptEditor>> | undefined {
  const { mode, operation, product } = options.ctx;
  const facts = { mode, operation, productId: product.id };
  const onCancelled = () => {
    logger.info('Редактор позиции закрыт без сохранения', facts);
    options.onCancelled?.();
  };
  let session: ReceiptEditorSession;
  try {
    session = new ReceiptEditorSession({ ...options, onCancelled }, plugins, services);
  } catch (failure) {
    logger.error('Не удалось открыть редактор позиции', failure);
    return undefined;
  }
  const needsInput = session.needsInput();
  logger.info('Открытие редактора позиции', {
    ...facts,
    productName: product.name,
    plugins: session.activePluginIds(),
    needsInput,
  });
  if (!needsInput) runInBackground(session.submit({ silent: true }), 'Позиция не сохранена');
  return <ReceiptEditor session={session} mode={mode} />;
}

/** Whether the editor can be used for this product at all. */
export const isReceiptEditorAcceptable = (ctx: ReceiptEditorContext): boolean =>
  plugins.some((registration) => registration.makesSessionAcceptable && registration.matches(ctx));
