/** Adds rules made in code to the page. Without a page there is nothing to style. */
export function adoptStyles(css: string) {
  if (typeof document === 'undefined') return;
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(css);
  document.adoptedStyleSheets.push(sheet);
}
