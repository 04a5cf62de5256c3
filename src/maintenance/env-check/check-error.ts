import { isAbortedError, isNetworkError } from '#shared/utils/request-errors.ts';

/** Why one request of the diagnostic failed. */
export interface CheckError {
  /** -1: out of time; 0: no answer at all. */
  httpStatus: number;
  /** In the peer's own words; empty when it gave none. */
  message: string;
}

export type OrchestratorMethod = 'status' | 'instanceInfo' | 'lm' | 'settings' | 'dkktList';
export interface OrchestratorCheckError extends CheckError {
  method: OrchestratorMethod;
}

/** An answer with a bad status, which a client throws as it is. */
type HttpAnswer = Pick<Response, 'status' | 'text'>;

const isHttpAnswer = (error: unknown): error is HttpAnswer =>
  Object(error) === error && typeof (error as HttpAnswer).status === 'number' && 'text' in (error as HttpAnswer);

export async function readBodyDescription(answer: HttpAnswer): Promise<string> {
  const body = (await answer.text().catch(() => '')).trim();
  try {
    const parsed = JSON.parse(body);
    const texts = [parsed?.error?.text, parsed?.text].map((text) => (typeof text === 'string' ? text.trim() : ''));
    return texts.find(Boolean) ?? '';
  } catch {
    return body;
  }
}

export async function toCheckError(error: unknown): Promise<CheckError> {
  if (isAbortedError(error)) return { httpStatus: -1, message: '' };
  if (isNetworkError(error)) return { httpStatus: 0, message: '' };
  if (isHttpAnswer(error)) return { httpStatus: error.status, message: await readBodyDescription(error) };
  return { httpStatus: 0, message: error instanceof Error ? error.message.trim() : '' };
}

export const toOrchestratorCheckError = async (
  method: OrchestratorMethod,
  error: unknown,
): Promise<OrchestratorCheckError> => ({ ...(await toCheckError(error)), method });
