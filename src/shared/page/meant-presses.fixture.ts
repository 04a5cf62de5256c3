/** The time in which somebody reads what has appeared: before, Enter answers nothing. */
export const read = () => new Promise((resolve) => setTimeout(resolve, 650));
