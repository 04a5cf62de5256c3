/*
 * Runs one editing of a receipt position, from binding the plugins to a single closing. The
 * plugins that match the context each add to a fresh copy of the starting position, and their
 * change calls lead to a rebuild and a newly published view. Submitting validates first and only
 * then awaits the core, while deleting goes to the core at once. Both share the busy flags with
 * cancel() and abandon(), which decide whether the session may still be closed. Every ending
 * passes through #finish, which aborts the signal given to the plugins.
 */
import { wordsOf } from '#shared/errors/for-cashier.ts';
import { logger } from '#shared/logger/logger.ts';
import { receiptEditorTxt } from '../texts.ts';
import type { BoundPlugin, PluginRegistration, SlotView } from './bound-plugin.ts';
import type { EditorServices, ReceiptEditorContext, ReceiptEditorPosition } from './plugin.ts';

/** What the sales core hands over to open the editor, and how it hears of the outcome. */
export interface ReceiptEditorOptions {
  readonly ctx: ReceiptEditorContext;
  /** A failure leaves the editor open and is shown in it. */
  readonly onSubmitted: (position: ReceiptEditorPosition) => void | Promise<void>;
  /**
   * Without this callback canDelete() is false and delete() returns false at once.
   */
  readonly onDeleted?: () => void | Promise<void>;
  readonly onCancelled?: () => void;
  /** Once, whatever the end. */
  readonly onClosed?: () => void;
}

export interface SessionView {
  readonly closed: boolean;
  readonly submitting: boolean;
  readonly submissionError?: string;
  readonly canDelete: boolean;
  readonly slots: readonly SlotView[];
}

/**
 * Only 'cancelled' has a callback of its own at the end; for the other two the core was already
 * awaited before #finish.
 */
type Outcome = 'submitted' | 'deleted' | 'cancelled';

/** One editing of a position, from the opening to its only end. */
export class ReceiptEditorSession {
  readonly #options: ReceiptEditorOptions;
  /**
   * Aborted at the end, or when the constructor fails, so that bound plugins can stop what they
   * tied to the signal.
   */
  readonly #end = new AbortController();
  readonly #listeners = new Set<() => void>();
  #plugins: readonly BoundPlugin[] = [];
  #position: ReceiptEditorPosition;
  #view: SessionView;
  #submissionError?: string;
  #initialized = false;
  #closed = false;
  #submitting = false;
  /** The core is saving or deleting: it can't be called back. */
  #committing = false;
  #silentlySubmitting = false;
  /**
   * Set once a silent submit has ended without closing the session, and not taken back by later
   * attempts.
   */
  #silentSubmitRevealed = false;
  #abandoned = false;

  constructor(options: ReceiptEditorOptions, registrations: readonly PluginRegistration[], services: EditorServices) {
    const { ctx } = options;
    this.#options = options;
    this.#position = { ...ctx.position };
    try {
      // Binding may already trigger #handleChange; it is ignored until #initialized is set,
      // because there is no view to publish yet.
      this.#plugins = registrations
        .filter((registration) => registration.matches(ctx))
        .map((registration) => registration.bind(ctx, this.#end.signal, this.#handleChange, services));
      const ids = this.activePluginIds();
      // With ids a, b, a the last one sits at index 2 while indexOf gives 0, so a is reported.
      const twice = ids.find((id, index) => ids.indexOf(id) !== index);
      if (twice !== undefined) {
        throw new Error(`Активные плагины редактора позиции должны иметь уникальные идентификаторы: ${twice}`);
      }
      this.#position = this.#build();
      this.#view = this.#draw(this.#renderSlots());
      this.#initialized = true;
    } catch (failure) {
      this.#closed = true;
      // Plugins bound before the failure still hear the abort; none of the option callbacks run.
      this.#end.abort();
      throw failure;
    }
  }

  subscribe = (listener: () => void) => {
    this.#listeners.add(listener);
    // The void hides the boolean of Set.delete. A function subscribed twice is held once, so one
    // unsubscribe removes it.
    return () => void this.#listeners.delete(listener);
  };
  /**
   * The same object comes back until the next #publish replaces it, so listeners can compare by
   * reference.
   */
  getState = () => this.#view;
  getPosition = () => this.#position;
  needsInput = () => this.#plugins.some((plugin) => plugin.needsInput());
  activePluginIds = () => this.#plugins.map(({ id }) => id);
  isClosed = () => this.#closed;
  isSilentlySubmitting = () => this.#silentlySubmitting;
  isSilentSubmitRevealed = () => this.#silentSubmitRevealed;

  canDelete(): boolean {
    const { ctx, onDeleted } = this.#options;
    return (
      ctx.mode === 'edit' &&
      onDeleted !== undefined &&
      ctx.settings.allowDeleteReceiptPositions &&
      ['sale', 'order'].includes(ctx.operation)
    );
  }

  /** Saves the position as it is now; true when it was saved. */
  async submit({ silent = false } = {}): Promise<boolean> {
    if (this.#closed || this.#submitting) return false;
    // Validation, saving and logging all use this one position, even if a plugin changes #position
    // meanwhile.
    const candidate = this.#position;
    // Set before #begin, whose publish lets listeners ask isSilentlySubmitting().
    this.#silentlySubmitting = silent;
    this.#begin();
    try {
      const issues = await Promise.all(this.#plugins.map((plugin) => plugin.validate(candidate)));
      // cancel() still works during validation, so the session may have closed while this waited.
      if (this.#closed) return false;
      // Stored before the check below, so empty results also clear the issues of an earlier
      // attempt.
      for (const [index, plugin] of this.#plugins.entries()) plugin.issues = issues[index]!;
      if (issues.some(({ length }) => length > 0)) return false;
      // From here cancel() does nothing until the core has answered.
      this.#committing = true;
      await this.#options.onSubmitted(candidate);
      this.#logSubmitted(candidate);
      this.#finish('submitted');
      return true;
    } catch (failure) {
      // When cancelled during validation, a late rejection is neither shown nor logged.
      if (!this.#closed) {
        this.#submissionError = wordsOf(failure) ?? receiptEditorTxt('editor.save-failed');
        logger.error('Не удалось сохранить позицию из редактора', failure);
      }
      return false;
    } finally {
      // Must precede #rest, whose publish is what tells listeners about it.
      if (silent && !this.#closed) this.#silentSubmitRevealed = true;
      this.#rest();
    }
  }

  /** Deletes the position; true when it was deleted. */
  async delete(): Promise<boolean> {
    if (this.#closed || this.#submitting || !this.canDelete()) return false;
    // Set before #begin, so a listener that calls cancel() during that publish can't close the
    // session ahead of the delete.
    this.#committing = true;
    this.#begin();
    try {
      await this.#options.onDeleted?.();
      this.#logDeleted();
      this.#finish('deleted');
      return true;
    } catch (failure) {
      this.#submissionError = wordsOf(failure) ?? receiptEditorTxt('editor.delete-failed');
      return false;
    } finally {
      this.#rest();
    }
  }

  /** Leaves without saving. */
  cancel() {
    if (!this.#committing) this.#finish('cancelled');
  }

  /** Nobody shows the editor any more: a save under way may end, but a failed one has nobody to turn to. */
  abandon() {
    this.#abandoned = true;
    // A silent submit goes on even while validating. For an ordinary one, cancel() closes during
    // validation and does nothing during saving; then #rest closes after a failure.
    if (!this.#silentlySubmitting) this.cancel();
  }

  #begin() {
    this.#submitting = true;
    this.#submissionError = undefined;
    this.#publish();
  }

  #rest() {
    // Cleared first, since cancel() below would otherwise be refused.
    this.#committing = false;
    this.#submitting = false;
    this.#silentlySubmitting = false;
    // After a successful end #finish has already published the closed view.
    if (this.#closed) return;
    if (this.#abandoned) this.cancel();
    else this.#publish();
  }

  #finish(outcome: Outcome) {
    if (this.#closed) return;
    // Set before anything is called, so an abort handler or listener that comes back here finds
    // the session ended.
    this.#closed = true;
    this.#submitting = false;
    this.#committing = false;
    const { onCancelled, onClosed } = this.#options;
    // After the current call and the closed view, before anything else that waits.
    queueMicrotask(() => {
      if (outcome === 'cancelled') notify(onCancelled, 'Ошибка уведомления об отмене редактора позиции');
      notify(onClosed, 'Ошибка уведомления о закрытии редактора позиции');
    });
    // The callbacks are queued above, so microtasks queued by abort handlers run after them.
    this.#end.abort();
    this.#publish();
  }

  readonly #handleChange = () => {
    if (!this.#initialized || this.#closed) return;
    try {
      // If a plugin throws, the last position that could be built stays, and the view is still
      // redrawn.
      this.#position = this.#build();
    } catch (failure) {
      logger.error('Не удалось собрать позицию в редакторе', failure);
    }
    this.#publish();
  };

  /** Each plugin sees what those before it have put in. */
  #build(): ReceiptEditorPosition {
    // Starting from the context's position each time keeps contributions of earlier rebuilds from
    // piling up.
    return this.#plugins.reduce((position, plugin) => plugin.contributeTo(position), { ...this.#options.ctx.position });
  }

  /**
   * flatMap gives a new array, so sorting in place touches no plugin's list; slots of equal order
   * keep the plugin order.
   */
  #renderSlots = () => this.#plugins.flatMap((plugin) => plugin.slots()).sort((one, other) => one.order - other.order);

  #draw(slots: readonly SlotView[]): SessionView {
    return {
      closed: this.#closed,
      submitting: this.#submitting,
      submissionError: this.#submissionError,
      canDelete: this.canDelete(),
      slots,
    };
  }

  #publish() {
    // The previous slots serve as a fallback, so a plugin that fails to draw doesn't hold back the
    // closed or submitting state.
    let { slots } = this.#view;
    try {
      slots = this.#renderSlots();
    } catch (failure) {
      logger.error('Не удалось обновить слоты редактора позиции', failure);
    }
    this.#view = this.#draw(slots);
    // Goes over a copy, because listeners may subscribe or unsubscribe while being called.
    for (const listener of [...this.#listeners]) notify(listener, 'Ошибка подписчика сессии редактора позиции');
  }

  #logSubmitted({ id, product, counter, price, discount }: ReceiptEditorPosition) {
    const { mode, operation } = this.#options.ctx;
    logger.info('Сохранение позиции из редактора', {
      mode,
      operation,
      positionId: id,
      productId: product.id,
      quantity: counter.quantity.toFixed(),
      price: price.toFixed(),
      discountType: discount.type,
      discountValue: discount.value.toFixed(),
    });
  }

  #logDeleted() {
    const { id, product, counter } = this.#position;
    logger.info('Удаление позиции чека из конструктора товара', {
      positionId: id,
      productId: product.id,
      productName: product.name,
      quantity: counter.quantity.toFixed(),
      operation: this.#options.ctx.operation,
    });
  }
}

/**
 * Catches what a callback throws, so one failing listener doesn't stop the next or the session
 * itself.
 */
function notify(listener: (() => void) | undefined, complaint: string) {
  try {
    listener?.();
  } catch (failure) {
    logger.error(complaint, failure);
  }
}
