/*
 * Starts the worker process of the environment check, with the addresses that the main process
 * hands over as arguments.
 */
import { writeLogToFile } from '#shared/logger/main/log-file.ts';
import { hideHostName } from '#shared/run/main/host-name.ts';
import { getUserdataPath, registry } from '#shared/run/registry.ts';
import { createFileCacheEnvCheckServiceConfigProvider } from './config.ts';
import { checkCountry } from './country.ts';
import { realRuntime, registerEnvCheckWorkerBus } from './serve.ts';

hideHostName();
writeLogToFile();
/**
 * The order is that of the launch: configuration first, geolocation second.
 */
const [configUrl, url] = registry.argv.slice(2);
registerEnvCheckWorkerBus(createFileCacheEnvCheckServiceConfigProvider(getUserdataPath, configUrl), {
  ...realRuntime,
  checkCountry: () => checkCountry({ url }),
});
