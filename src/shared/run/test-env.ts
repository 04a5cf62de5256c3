import { build } from './build.ts';
import { registry } from './registry.ts';

/** Which automated run this is, worked out from the arguments, the environment and the build. */
export function readTestEnv(argv: readonly string[], nodeEnv: string | undefined, isProd: boolean) {
  const has = (flag: string) => argv.some((argument) => argument.startsWith(flag));
  const isPrerelease = has('--prerelease');
  const isUiTest = (!isProd || isPrerelease) && (has('--uitest') || has('--cucumber-test'));
  return {
    IS_PRERELEASE: isPrerelease,
    IS_UI_TEST: isUiTest,
    IS_JAVA_TESTS: isUiTest && has('--uitest'),
    IS_CUCUMBER_TESTS: isUiTest && has('--cucumber-test'),
    IS_UNIT_TEST: nodeEnv === 'test',
  } as const;
}

export const testEnv = readTestEnv(registry.argv, registry.env.NODE_ENV, build.IS_PROD);

/** Outside drivers rely on it in every build. */
export const areMocksAnsweringAtOnce = registry.env.ENABLE_MOCK_FOR_JAVA_TESTS === 'true';

/** Requests of the page may be answered by mocks. */
export const areRequestsMocked = testEnv.IS_UI_TEST || areMocksAnsweringAtOnce;
