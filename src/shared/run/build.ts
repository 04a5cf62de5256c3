import { registry } from './registry.ts';

// Set by the build in place of these names; a run straight from the sources has none of them.
declare const BUILD_ENV_NAME: string | undefined;
declare const BUILD_VERSION: string | undefined;
declare const BUILD_OLD_WINDOWS_PUBLISH_URL: string | undefined;
declare const BUILD_UPDATE_KEY: string | undefined;

const ENV_NAME = typeof BUILD_ENV_NAME === 'string' ? BUILD_ENV_NAME : 'development';

export const build = {
  ENV_NAME,
  IS_PROD: ENV_NAME === 'production',
  IS_DEV: ENV_NAME === 'development',
  IS_STAGE: ENV_NAME === 'stage',
  VERSION: typeof BUILD_VERSION === 'string' ? BUILD_VERSION : '0.0.0',
  APP_OLD_WINDOWS_PUBLISH_URL:
    typeof BUILD_OLD_WINDOWS_PUBLISH_URL === 'string' ? BUILD_OLD_WINDOWS_PUBLISH_URL : undefined,
  /** The public key that new versions are signed for, in base64; without one this build takes none. */
  UPDATE_KEY: typeof BUILD_UPDATE_KEY === 'string' ? BUILD_UPDATE_KEY : '',
} as const;

const corsProxyPort = 1337;

/** The development proxy: its prefix stands before a service's host. */
export const corsEnvData = {
  corsProxyPort,
  corsProxyPrefix: registry.env.ON_LOCALHOST === '1' ? `localhost:${corsProxyPort}/https://` : '',
} as const;
