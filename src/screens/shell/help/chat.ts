/*
 * Opens the support chat in a window of its own, with facts about the register in the address.
 * runHelpDeskEddy first asks the service for a visitor id, then builds the address and opens it.
 * The module remembers one window with its address, by which the chat is later shown again or
 * closed.
 */
import { helpDesk } from '#shared/help-desk.ts';
import { logger } from '#shared/logger/logger.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { readJson, record, text } from '#shared/utils/json.ts';
import { closePopup, showPopup } from '#shell/page/desktop-shell.ts';
import { shellFetch } from '#shell/page/fetch.ts';
import { showAlert } from '#ui-kit/index.ts';
import { supportEddyTxt } from './texts.ts';

/** Who asks the support, and what it should know of his register. */
export type ChatRequest = {
  name?: string;
  email?: string;
  retailStore: string;
  version: string;
  frName?: string;
  ffdFn?: string;
  ffdDevice?: string;
  os: string;
};

type Chat = { window: Window; address: string };

/**
 * Milliseconds: the request for an id is given up after 10 seconds.
 */
const VISITOR_LIMIT = 10_000;

let chat: Chat | undefined;
/**
 * Set while runHelpDeskEddy waits for the id, when there is no window yet to tell that a chat is
 * on its way.
 */
let isLoading = false;

const visitorAnswer = record({ data: record({ id: text }) });

/** The service's name for the one who asks; nothing when it has none for him. */
export async function requestVisitorId(name?: string, email?: string): Promise<string | undefined> {
  const { chatHost = '', chatAuthToken = '' } = Settings.get.settingsObject;
  try {
    const answer = await shellFetch(chatHost + helpDesk.idPath, {
      method: 'POST',
      headers: { Authorization: `Basic ${chatAuthToken}`, 'Content-Type': 'application/json' },
      body: JSON.stringify({ email, name }),
      signal: AbortSignal.timeout(VISITOR_LIMIT),
    });
    // A status other than 200 is no failure: the chat then opens with an empty id.
    return answer.status === 200 ? readJson(visitorAnswer, await answer.text()).data.id : undefined;
  } catch (failure) {
    logger.error('Error: ', failure);
    // The reason is logged above, so the rejection carries none; it only keeps the chat from
    // opening.
    return Promise.reject();
  }
}

/**
 * One fact to a line; those that are absent or empty leave no blank line. Without frName, ffdFn
 * and ffdDevice three lines remain: store, version and system.
 */
function describe({ retailStore, version, frName, ffdFn, ffdDevice, os }: ChatRequest): string {
  return [
    `Название точки продаж: ${retailStore}`,
    `Версия приложения: ${version}`,
    frName && `Модель ККТ: ${frName}`,
    ffdFn && `ФФД ФН: ${ffdFn}`,
    ffdDevice && `ФФД ККТ: ${ffdDevice}`,
    `ОС: ${os}`,
  ]
    .filter(Boolean)
    .join('\n');
}

function addressOf(request: ChatRequest, id = ''): string {
  const { name = '', email = '' } = request;
  const query = Object.entries({ id, comment: describe(request), name, email });
  const { chatHost = '' } = Settings.get.settingsObject;
  // Encoding each value keeps the line breaks of the comment, and any "&" in a store's name, from
  // breaking the query.
  return `${chatHost}${helpDesk.chatPath}?${query.map(([key, value]) => `${key}=${encodeURIComponent(value)}`).join('&')}`;
}

export function openHelpDeskEddyChat(request: ChatRequest, visitorId?: string): Window {
  const address = addressOf(request, visitorId);
  const opened = window.open(address, '_blank');
  // window.open gives null when the window is refused; the throw leads runHelpDeskEddy to its
  // alert.
  if (!opened) throw new Error('Окно чата не открылось');
  chat = { window: opened, address };
  return opened;
}

/** Opens the chat, or shows the one that is open. Never fails: the cashier is told. */
export async function runHelpDeskEddy(request: ChatRequest): Promise<void> {
  if (isLoading) return;
  // The open window keeps the facts it was opened with; the new request is not used.
  if (chat && !chat.window.closed) return void showPopup(chat.address);
  chat = undefined;
  isLoading = true;
  try {
    openHelpDeskEddyChat(request, await requestVisitorId(request.name, request.email));
  } catch (failure) {
    showAlert({ content: supportEddyTxt('run-help-desk-eddy.chat-open-error') });
    logger.error('Error: ', failure);
    closeHelpDeskEddy();
  } finally {
    isLoading = false;
  }
}

export function closeHelpDeskEddy() {
  if (chat) void closePopup(chat.address);
  chat = undefined;
  isLoading = false;
}
