/** In bytes, unpacked: many times what any service or device has to tell. */
const LONGEST_ANSWER = 32 * 2 ** 20;

/** The answer, which fails where it grows longer than that: one without end would fill the memory. */
export function limitAnswer(answer: Response, longest = LONGEST_ANSWER): Response {
  if (!answer.body) return answer;
  let left = longest;
  const counter = new TransformStream<Uint8Array<ArrayBuffer>, Uint8Array<ArrayBuffer>>({
    transform(part, control) {
      left -= part.length;
      if (left < 0) throw new Error('Ответ слишком длинный');
      control.enqueue(part);
    },
  });
  const { status, headers } = answer;
  // Some devices say "200 Готово", which an answer that is made here can't repeat.
  const statusText = /[^\t -~]/.test(answer.statusText) ? '' : answer.statusText;
  return new Response(answer.body.pipeThrough(counter), { status, statusText, headers });
}

/** `fetch` for the workers, which ask the outside themselves. */
export const limitedFetch: typeof fetch = async (...request) => limitAnswer(await fetch(...request));
