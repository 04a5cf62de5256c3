/** What a process knows of itself before its first line runs. A page has no process of its own: its window's start script sets `globalThis.processFacts`. */
export type ProcessFacts = {
  argv: readonly string[];
  env: Record<string, string | undefined>;
  platform: string;
  release: string;
  osVersion: string;
  arch: string;
  /** The folder that holds the application: its pages, its entries, the settings file of an installation. */
  appPath: string;
  userdataPath: string;
};

/** What a process can ask of the desktop shell. */
type DesktopShell = {
  openExternal(url: string): void;
  /** Starts the application again and ends the current one with exit code 0. */
  relaunch(): void;
};

export type ProcessRegistry = ProcessFacts & {
  readonly isWin32: boolean;
  readonly isDarwin: boolean;
  /** The folder of the application as it was installed, where a version runs that an update has brought. */
  installationPath?: string;
  /** Filled by the entry of the main process and of the main page. */
  desktopShell?: DesktopShell;
};

type NodeProcess = {
  argv: string[];
  env: Record<string, string | undefined>;
  platform: string;
  arch: string;
  versions?: { node?: string };
  getBuiltinModule?(name: 'node:os'): { release(): string; version(): string; homedir(): string };
};

const scope = globalThis as { processFacts?: ProcessFacts; process?: NodeProcess };
const nodeProcess = scope.process?.versions?.node ? scope.process : undefined;

const USER_DATA_FOLDER = 'varmeo-kassa';

function standardDataFolder({ env, platform, getBuiltinModule }: NodeProcess): string {
  const home = env.HOME ?? getBuiltinModule?.('node:os').homedir() ?? '.';
  if (platform === 'win32') return env.APPDATA ?? `${env.USERPROFILE ?? home}\\AppData\\Roaming`;
  if (platform === 'darwin') return `${home}/Library/Application Support`;
  return env.XDG_CONFIG_HOME || `${home}/.config`;
}

function factsOfNode(node: NodeProcess): ProcessFacts {
  const os = node.getBuiltinModule?.('node:os');
  const separator = node.platform === 'win32' ? '\\' : '/';
  return {
    argv: node.argv,
    env: node.env,
    platform: node.platform,
    release: os?.release() ?? '',
    osVersion: os?.version() ?? '',
    arch: node.arch,
    appPath: node.argv[1]?.replace(/[\\/][^\\/]*$/, '') ?? '.',
    userdataPath: standardDataFolder(node) + separator + USER_DATA_FOLDER,
  };
}

const NO_FACTS: ProcessFacts = {
  argv: [],
  env: {},
  platform: '',
  release: '',
  osVersion: '',
  arch: '',
  appPath: '',
  userdataPath: '',
};

const facts = nodeProcess ? factsOfNode(nodeProcess) : (scope.processFacts ?? NO_FACTS);

/** True where the code reaches the system: in every Node process, and in the main window's page through its channel. */
export const isSystemRuntime = facts !== NO_FACTS;

/** What this process is and what it can ask of the shell; each entry fills its part before anything else runs. */
export const registry: ProcessRegistry = {
  ...facts,
  isWin32: facts.platform === 'win32',
  isDarwin: facts.platform === 'darwin',
};

/** The application folder. */
export const getAppPath = () => registry.appPath;

/** The folder where settings, databases and logs of all processes meet. */
export const getUserdataPath = () => registry.userdataPath;

/** Opens a web address in the system's browser. */
export function openExternalUrl(url: string) {
  // The system would run whatever program a text of another kind names.
  if (/^https?:\/\//i.test(url)) registry.desktopShell?.openExternal(url);
}

/** Starts the application again in place of this one. */
export function restart() {
  // The new start would otherwise count its own duration from the old one.
  delete registry.env.APP_PROCESS_START_MS;
  registry.desktopShell?.relaunch();
}
