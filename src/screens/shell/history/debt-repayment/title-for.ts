/** In characters; what is longer is cut on the screen. */
export const MAX_LINE_SIZE = 32;
export const MAX_COMMENT_TITLE_SIZE = 44;

/** The hover title of a value that doesn't fit. */
export const titleFor = (value: string, maxLength: number) => (value.length > maxLength ? value : '');
