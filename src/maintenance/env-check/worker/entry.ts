import { writeLogToFile } from '#shared/logger/main/log-file.ts';
import { hideHostName } from '#shared/run/main/host-name.ts';
import { getUserdataPath } from '#shared/run/registry.ts';
import { createFileCacheEnvCheckServiceConfigProvider } from './config.ts';
import { registerEnvCheckWorkerBus } from './serve.ts';

hideHostName();
writeLogToFile();
registerEnvCheckWorkerBus(createFileCacheEnvCheckServiceConfigProvider(getUserdataPath));
