/** Adds rules made in code to the page; more can be inserted into the sheet. Without a page there is nothing to style. */
export function adoptStyles(css: string): CSSStyleSheet | undefined {
  if (typeof document === 'undefined') return;
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(css);
  document.adoptedStyleSheets.push(sheet);
  return sheet;
}
