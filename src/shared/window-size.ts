/** The smallest content of the main window into which the sale screens fit. */
export const MIN_WIDTH = 1024;
export const MIN_HEIGHT = 700;
