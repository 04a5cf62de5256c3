import { Settings } from '#shared/page/settings/settings.ts';
import { shellFetch } from '#shell/page/fetch.ts';
import { apiConnection, HttpClient } from '../client.ts';
import { createImageLoader } from '../load-image.ts';
import { requireDrawable } from './require-drawable.ts';

apiConnection.send = shellFetch;

/** The page's client of the service. */
export const httpClient = new HttpClient(Settings.get);

const loadAnyImage = createImageLoader(httpClient);

/** Fails for a picture that could only be drawn while the cashier waits. */
export async function loadImage(address: string): Promise<Blob> {
  const picture = await loadAnyImage(address);
  await requireDrawable(picture);
  return picture;
}
