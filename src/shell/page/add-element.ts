/** Makes an element as the last one of its parent. */
export const addElement = <Name extends keyof HTMLElementTagNameMap>(parent: Node, name: Name, fields: object = {}) =>
  parent.appendChild(Object.assign(document.createElement(name), fields));
