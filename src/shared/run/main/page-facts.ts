/*
 * Copies the registry's facts for a page, with arguments and environment cut down to two lists of
 * permitted names.
 */
import { type ProcessFacts, registry } from '../registry.ts';

/**
 * Matched as prefixes, so '--uitest=1' passes whole, with its value.
 */
const ALLOWED_ARGUMENTS = ['--uitest', '--cucumber-test', '--prerelease'];
/**
 * A name that the environment lacks still gets a key, with undefined as its value.
 */
const ALLOWED_ENV = [
  'ON_LOCALHOST',
  'INIT_RANDOM_NUMBER',
  'ENABLE_MOCK_FOR_JAVA_TESTS',
  'NODE_ENV',
  'POS_REPORT_INSTALLATION_ID',
  'POS_REPORT_COUNTRY',
];

/** What the main window's start script places in `globalThis.processFacts`. */
export function pageFacts(): ProcessFacts {
  const { argv, env, platform, release, osVersion, arch, appPath, userdataPath } = registry;
  return {
    argv: argv.filter((argument) => ALLOWED_ARGUMENTS.some((prefix) => argument.startsWith(prefix))),
    env: Object.fromEntries(ALLOWED_ENV.map((name) => [name, env[name]])),
    platform,
    release,
    osVersion,
    arch,
    appPath,
    userdataPath,
  };
}
