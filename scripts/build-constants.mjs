/** What a build is told of itself; the names are replaced in the sources. */
export function buildConstants() {
  const { env } = process;
  return {
    BUILD_ENV_NAME: JSON.stringify(env.BUILD_ENV_NAME ?? 'production'),
    BUILD_VERSION: JSON.stringify(env.BUILD_VERSION ?? '4.355'),
    BUILD_OLD_WINDOWS_PUBLISH_URL: JSON.stringify(env.BUILD_OLD_WINDOWS_PUBLISH_URL ?? ''),
    BUILD_UPDATE_KEY: JSON.stringify(env.BUILD_UPDATE_KEY ?? ''),
  };
}
