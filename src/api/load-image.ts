import type { HttpClient } from './client.ts';
import { handleResponseError } from './errors.ts';

const TIMEOUT = 3000;

/** Loads pictures of goods by their full addresses. */
export const createImageLoader =
  (client: HttpClient) =>
  async (src: string): Promise<Blob> => {
    const { 'Content-Type': _, ...headers } = client.getFetchHeaders();
    // Pictures may lie anywhere; who is signed in is told to the service alone.
    if (new URL(src).origin !== new URL(client.settings.posApiUrl).origin) delete headers.Authorization;
    const response = await client.makeRequest({ method: 'GET', url: src, headers, timeout: TIMEOUT });
    return response.ok ? response.blob() : handleResponseError(response);
  };
