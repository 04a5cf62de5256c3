import { execFile } from 'node:child_process';
import { promisify } from 'node:util';

/** The standard output of a Windows program; nothing when it can't start or fails. Absent arguments are left out. */
export type WinCommand = (command: string, ...args: (string | undefined)[]) => Promise<string | undefined>;

type Runner = (command: string, args: string[]) => Promise<Uint8Array>;

/** The list of installed software is longer than what Node takes by itself. */
const MAX_OUTPUT = 64 * 1024 * 1024;

const runProgram: Runner = async (command, args) => {
  const options = { encoding: 'buffer', windowsHide: true, maxBuffer: MAX_OUTPUT } as const;
  return (await promisify(execFile)(command, args, options)).stdout;
};

function decodeWinStdout(output: Uint8Array): string {
  const end = output.indexOf(0);
  return new TextDecoder('ibm866').decode(end < 0 ? output : output.subarray(0, end));
}

export const createWinCommand =
  (run: Runner): WinCommand =>
  async (command, ...args) => {
    try {
      return decodeWinStdout(
        await run(
          command,
          args.filter((arg) => arg !== undefined),
        ),
      );
    } catch {
      return undefined;
    }
  };

export const tryWinCommand = createWinCommand(runProgram);

/** Windows keeps two registries side by side; the last try leaves the choice to the system. */
const REG_VIEW_ARGS = ['/reg:32', '/reg:64', undefined];

/** What the first view of the registry that has it gives. */
export async function findInRegistry<T>(
  run: WinCommand,
  query: readonly string[],
  read: (output: string) => T | undefined,
): Promise<T | undefined> {
  for (const view of REG_VIEW_ARGS) {
    const output = await run('reg.exe', 'query', ...query, view);
    const found = output === undefined ? undefined : read(output);
    if (found !== undefined) return found;
  }
  return undefined;
}

/** A name out of the configuration that a program would take for an option is none. */
export const isArgument = (name: string) => !/^[/-]/.test(name);
