import { logger, runInBackground } from '#shared/logger/logger.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { areMocksAnsweringAtOnce, areRequestsMocked } from '#shared/run/test-env.ts';
import { HttpMocks } from './http-mocks.ts';

/** Where outside drivers find the mocks of this page. */
const slot = globalThis as { httpMocks?: HttpMocks };

const warn = () => logger.log({ level: 'warn', message: 'На запросы кассы отвечают моки' });

/** To be awaited before the first request of a sign-in. Does nothing outside automated runs. */
export async function installMocks() {
  if (slot.httpMocks || !areRequestsMocked) return;
  const mocks = new HttpMocks(Settings.get.posApiUrl);
  slot.httpMocks = mocks;
  if (!areMocksAnsweringAtOnce) return;
  warn();
  await mocks.init('retailStoreSettingsMockForJava', false, false);
  mocks.uzPOSMocks.mockUzposApi();
  mocks.chzMocks.onCheckMarksCZ({ status: 'OK' });
}

const KASPI_ADDRESS = '1.1.1.1';

/** For a driver that tries a Kaspi terminal and nothing else. */
export function enableKaspiMocks(isQr = false) {
  if (slot.httpMocks) return;
  const mocks = new HttpMocks(Settings.get.posApiUrl);
  slot.httpMocks = mocks;
  warn();
  const answer = async () => {
    await mocks.init('kaspi', false, false);
    mocks.kaspiMocks.setPinpadResponse(KASPI_ADDRESS, false, isQr);
  };
  runInBackground(answer(), 'Моки терминала не запущены');
}
