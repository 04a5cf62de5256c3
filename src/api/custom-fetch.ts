import { apiConnection, type HttpClient, isMarkedOffline } from './client.ts';

/** Sends the generated calls of the API: `url` begins with a slash, and the answer's status is the caller's business. */
export const createCustomFetch =
  (client: HttpClient) =>
  async <Data = unknown>(url: string, options: RequestInit = {}): Promise<{ status: number; data?: Data }> => {
    if (isMarkedOffline()) throw new Error('OfflineMode');
    const { posApiUrl, httpTimeout } = client.settings;
    const response = await apiConnection.send(posApiUrl + url, {
      signal: AbortSignal.timeout(httpTimeout),
      ...options,
      headers: client.getFetchHeaders(),
    });
    const { status } = response;
    const text = await response.text();
    return text === '' ? { status } : { status, data: JSON.parse(text) as Data };
  };
