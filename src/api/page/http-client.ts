import { Settings } from '#shared/page/settings/settings.ts';
import { shellFetch } from '#shell/page/fetch.ts';
import { apiConnection, HttpClient } from '../client.ts';
import { createImageLoader } from '../load-image.ts';

apiConnection.send = shellFetch;

/** The page's client of the service. */
export const httpClient = new HttpClient(Settings.get);

export const loadImage = createImageLoader(httpClient);
