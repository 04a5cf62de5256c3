/** A yes-or-no question that holds the page until it is answered. */
export const confirm = (message: string, title = 'Confirm') => window.confirm(`${title}\n\n${message}`);
