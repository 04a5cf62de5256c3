import type { Frame, Stack } from './event.ts';

/** "    at name (file:12:5)" or "    at file:12:5". */
const LINE = /^\s+at (?:(?<name>.+?) \()?(?<file>[^()]*?):(?<line>\d+):(?<column>\d+)\)?$/;

/** The frames of an error, the innermost last. Its message may have lines of its own, and none of them is read. */
export function stackOf(error: unknown): Stack | undefined {
  if (!(error instanceof Error)) return undefined;
  // Whoever throws may have put anything there.
  const [stack, message] = [String(error.stack ?? ''), String(error.message)];
  const lines = stack.slice(stack.indexOf(message) + message.length).split('\n');
  const frames = lines.flatMap((text): Frame[] => {
    const { name, file, line, column } = LINE.exec(text)?.groups ?? {};
    if (!file) return [];
    return [{ function: name, filename: file, lineno: Number(line), colno: Number(column) }];
  });
  return { frames: frames.reverse() };
}
