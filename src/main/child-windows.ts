import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { SECOND_DISPLAY_BUS_CHANNEL } from '#devices/second-display/bus.ts';
import { helpDesk } from '#shared/help-desk.ts';
import { getAppPath } from '#shared/run/registry.ts';
import { testEnv } from '#shared/run/test-env.ts';
import type { PopupRoute } from '#shell/node/popups.ts';
import type { Bounds } from '#shell/node/window.ts';

export const SECOND_DISPLAY_PATH = 'second-display.html';

/** The customer display fills its screen; it hears what the register shows the customer and nothing else. */
export const buildSecondDisplayWindowProps = (): PopupRoute => ({
  action: 'allow',
  options: { channels: [SECOND_DISPLAY_BUS_CHANNEL], isFullScreen: !testEnv.IS_UI_TEST },
});

/** The chat stands in the lower right corner of the main window. */
export function buildChatWindowProps(parent: Bounds | undefined): PopupRoute {
  const { defaultWidth, defaultHeight, titleBarOverlayHeight, padding } = helpDesk;
  const width = defaultWidth;
  const height = defaultHeight + titleBarOverlayHeight;
  const corner = parent && {
    left: parent.left + parent.width - width - padding,
    top: parent.top + parent.height - height - padding,
  };
  return {
    action: 'allow',
    options: {
      place: { ...corner, width, height },
      startScript: readFileSync(join(getAppPath(), 'help-desk-chat.js'), 'utf8'),
    },
  };
}

export type RoutingFacts = {
  /** Where our own pages come from. */
  ownOrigin: string;
  /** Scheme and host of the chat service, once an installation has named them. */
  chatHost?: string;
  parent?: Bounds;
};

/** Which window the page gets for the address that it opens. */
export function routeWindow(address: string, { ownOrigin, chatHost = '', parent }: RoutingFacts): PopupRoute {
  const { protocol, origin, pathname } = new URL(address || 'about:blank');
  if (URL.canParse(chatHost) && origin === new URL(chatHost).origin && pathname.includes(helpDesk.chatPath)) {
    return buildChatWindowProps(parent);
  }
  if (origin === ownOrigin && pathname.endsWith(SECOND_DISPLAY_PATH)) return buildSecondDisplayWindowProps();
  return { action: protocol === 'http:' || protocol === 'https:' ? 'allow' : 'deny' };
}
