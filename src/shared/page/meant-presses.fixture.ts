/** The time in which somebody reads what has appeared: before, Enter answers nothing. */
export const read = (time = 650) => new Promise((resolve) => setTimeout(resolve, time));
