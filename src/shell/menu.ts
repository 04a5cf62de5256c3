/** The entries of the menu bar: each does what desktop applications do under that name. */
export type MenuRole =
  | 'undo'
  | 'redo'
  | 'cut'
  | 'copy'
  | 'paste'
  | 'delete'
  | 'selectAll'
  | 'reload'
  | 'forceReload'
  | 'toggleDevTools'
  | 'toggleFullScreen';

export const MENU = 'shell:menu';
