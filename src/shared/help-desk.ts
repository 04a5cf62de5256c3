/** The help-desk chat: its addresses on the service's host, and the size of its window. The host is a setting. */
export const helpDesk = {
  idPath: '/api/v2/chat/visitor/id',
  chatPath: '/ru/omnichannel/chat/',
  defaultWidth: 522,
  defaultHeight: 620,
  minWidth: 270,
  minHeight: 300,
  titleBarOverlayHeight: 32,
  padding: 12,
} as const;
