/** In characters: in one piece a text of a million takes three times as long to the main process, and seven times to a page. */
export const PIECE = 50_000;

/** Sends the first line of a step of work at once, and whatever follows it in that step in one piece. */
export function lineSender(send: (lines: string) => void): (line: string) => void {
  let following: string[] | undefined;
  return (line) => {
    if (following) return void following.push(line);
    following = [];
    send(line);
    queueMicrotask(() => {
      const lines = following!;
      following = undefined;
      if (lines.length > 0) send(lines.join('\n'));
    });
  };
}
