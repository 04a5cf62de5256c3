/*
 * Ties a plugin, which is shared by all editings, to the state, context and abort signal of one
 * editing. Events pass through a queue into the plugin's reducer, and a change callback follows
 * each one that succeeds. The position is then built by letting the plugin contribute to it, and
 * the slots hand the current state and issues to the views. A registration holds the shared plugin
 * and creates such a binding for each editing.
 */
import { logger } from '#shared/logger/logger.ts';
import type {
  EditorServices,
  PluginIssue,
  ReceiptEditorContext,
  ReceiptEditorPlugin,
  ReceiptEditorPosition,
} from './plugin.ts';

/** One plugin in one editing. */
export class BoundPlugin {
  readonly plugin: ReceiptEditorPlugin;
  readonly id: string;
  readonly #ctx: ReceiptEditorContext;
  readonly #signal: AbortSignal;
  readonly #onChanged: () => void;
  readonly #services: EditorServices;
  readonly #events: unknown[] = [];
  #isHandling = false;
  #state: unknown;
  /**
   * The position as it was before this plugin's own contribution; views get it through the slots.
   */
  #position: ReceiptEditorPosition;
  issues: readonly PluginIssue[] = [];

  constructor(
    plugin: ReceiptEditorPlugin,
    ctx: ReceiptEditorContext,
    signal: AbortSignal,
    onChanged: () => void,
    services: EditorServices,
  ) {
    this.plugin = plugin;
    this.id = plugin.id;
    this.#ctx = ctx;
    this.#signal = signal;
    this.#onChanged = onChanged;
    this.#services = services;
    this.#position = ctx.position;
    this.#state = plugin.createInitialState(ctx, { signal, services });
  }

  /** The same function for the whole editing. An event sent while another is handled waits for its turn. */
  readonly dispatch = (event: unknown) => {
    if (this.#signal.aborted) return;
    this.#events.push(event);
    if (this.#isHandling) return;
    this.#isHandling = true;
    try {
      // The signal is read again before each event because handling one may end the editing; what
      // is still queued is then left unhandled.
      while (this.#events.length > 0 && !this.#signal.aborted) this.#handle(this.#events.shift());
    } finally {
      // The change callback may throw. Were the flag left set, later events would be queued and
      // never handled.
      this.#isHandling = false;
    }
  };

  #handle(event: unknown) {
    try {
      this.#state = this.plugin.reduce(this.#state, event, this.#ctx);
    } catch (failure) {
      logger.error(`Плагин редактора позиции чека «${this.id}» не обработал событие`, failure);
      // A failed event leaves state and issues as they were and announces no change; the queue
      // goes on.
      return;
    }
    // Cleared before the callback, so that a listener reading the slots no longer finds objections
    // to the old state.
    this.issues = [];
    this.#onChanged();
  }

  /** The position with what this plugin puts into it. */
  contributeTo(position: ReceiptEditorPosition): ReceiptEditorPosition {
    const { plugin } = this;
    this.#position = position;
    // The adjusted state is kept, not just used for this one result, so later slots and validation
    // see it too.
    if (plugin.beforeContribute) this.#state = plugin.beforeContribute(this.#ctx, this.#state, position);
    return { ...position, ...plugin.contribute(this.#ctx, this.#state, position) };
  }

  needsInput = () => this.plugin.needsInput(this.#ctx, this.#state);

  slots = () =>
    this.plugin.slots(this.#ctx, this.#state).map(({ id, order, View }) => ({
      id,
      order,
      View,
      props: {
        state: this.#state,
        dispatch: this.dispatch,
        position: this.#position,
        ctx: this.#ctx,
        issues: this.issues,
        services: this.#services,
      },
    }));

  async validate(position: ReceiptEditorPosition): Promise<readonly PluginIssue[]> {
    // State is read when the check starts, so an event arriving during the wait doesn't alter what
    // is checked. The result is returned and not stored in the issues field.
    const issues = await this.plugin.validate(this.#ctx, this.#state, position);
    return issues.map((issue) => {
      if (issue.pluginId === this.id) return issue;
      logger.error('Плагин редактора позиции вернул ошибку с чужим идентификатором', {
        pluginId: this.id,
        issuePluginId: issue.pluginId,
      });
      // The issue is kept under this plugin's id: one marked "other" from the plugin "price" comes
      // out as "price".
      return { ...issue, pluginId: this.id };
    });
  }
}

export type SlotView = ReturnType<BoundPlugin['slots']>[number];

/** A kind of plugin, ready for any number of editings. */
export class PluginRegistration {
  readonly #plugin: ReceiptEditorPlugin;
  readonly makesSessionAcceptable: boolean;

  constructor(plugin: ReceiptEditorPlugin) {
    this.#plugin = plugin;
    this.makesSessionAcceptable = plugin.makesSessionAcceptable;
  }

  matches = (ctx: ReceiptEditorContext) => this.#plugin.matches(ctx);

  bind = (ctx: ReceiptEditorContext, signal: AbortSignal, onChanged: () => void, services: EditorServices) =>
    new BoundPlugin(this.#plugin, ctx, signal, onChanged, services);
}

/**
 * The plugin is constructed once, here, and every binding of this registration shares it.
 */
export const registerPlugin = (Plugin: new () => ReceiptEditorPlugin) => new PluginRegistration(new Plugin());
