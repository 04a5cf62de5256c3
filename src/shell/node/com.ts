import { type ChildProcessWithoutNullStreams, spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { createInterface } from 'node:readline';

/** An automation object of Windows, such as a device maker's driver. */
export interface ComObject {
  get(property: string): Promise<unknown>;
  set(property: string, value: string | number | boolean): Promise<void>;
  call(method: string, ...args: (string | number | boolean)[]): Promise<unknown>;
  /** Ends the object with all that it holds. */
  release(): void;
}

/** Milliseconds for a released object to end by itself. */
const END_LIMIT = 3000;

/**
 * Answers one JSON line for each that it reads, and ends with its input. The first window of a program that was started
 * hidden is hidden, too: it must not be one in which a driver asks something.
 */
const HOST = `
Add-Type -AssemblyName System.Windows.Forms
$first = New-Object Windows.Forms.Form -Property @{ Opacity = 0; ShowInTaskbar = $false }
$first.Show()
$first.Close()
$utf8 = New-Object Text.UTF8Encoding $false
$asked = New-Object IO.StreamReader([Console]::OpenStandardInput(), $utf8)
$answers = New-Object IO.StreamWriter([Console]::OpenStandardOutput(), $utf8)
$answers.AutoFlush = $true
while ($null -ne ($line = $asked.ReadLine())) {
  try {
    $call = ConvertFrom-Json $line
    if ($call.kind -eq 'Create') {
      $object = New-Object -ComObject $call.name -ErrorAction Stop
      $answer = @{ value = $null }
    } else {
      $kind = [Reflection.BindingFlags]$call.kind
      $answer = @{ value = [System.__ComObject].InvokeMember($call.name, $kind, $null, $object, [object[]]@($call.args)) }
    }
  } catch {
    $answer = @{ error = $_.Exception.GetBaseException().Message }
  }
  $answers.WriteLine((ConvertTo-Json $answer -Compress))
}`;

function startHost(): ChildProcessWithoutNullStreams {
  const windows = process.env.SystemRoot ?? 'C:\\Windows';
  // Makers of devices build for 32 bits, and such an object loads only into a process of that kind.
  const folder = ['SysWOW64', 'System32'].map((name) => join(windows, name)).find(existsSync) ?? windows;
  const program = join(folder, 'WindowsPowerShell', 'v1.0', 'powershell.exe');
  const script = Buffer.from(HOST, 'utf16le').toString('base64');
  return spawn(program, ['-NoProfile', '-NonInteractive', '-EncodedCommand', script], { windowsHide: true });
}

function readAnswer(line: string): { value?: unknown; error?: string } {
  try {
    return JSON.parse(line);
  } catch {
    // A driver has printed a word of its own.
    return { error: line };
  }
}

/** Creates an object by the name under which its maker has registered it. */
export async function createComObject(name: string, start = startHost): Promise<ComObject> {
  const host = start();
  const waiting: { resolve(value: unknown): void; reject(failure: Error): void }[] = [];
  const end = (failure: Error) => {
    for (const { reject } of waiting.splice(0)) reject(failure);
  };
  host.on('error', end);
  host.on('exit', (code) => end(new Error(`${name}: процесс завершился с кодом ${code}`)));
  host.stdin.on('error', () => {});
  createInterface({ input: host.stdout }).on('line', (line) => {
    const call = waiting.shift();
    const { value, error } = readAnswer(line);
    if (error === undefined) call?.resolve(value);
    else call?.reject(new Error(error));
  });

  const ask = (kind: 'Create' | 'GetProperty' | 'SetProperty' | 'InvokeMethod', member: string, args: unknown[] = []) =>
    new Promise<unknown>((resolve, reject) => {
      waiting.push({ resolve, reject });
      host.stdin.write(`${JSON.stringify({ kind, name: member, args })}\n`, (failure) => failure && end(failure));
    });

  await ask('Create', name);
  return {
    get: (property) => ask('GetProperty', property),
    set: async (property, value) => void (await ask('SetProperty', property, [value])),
    call: (method, ...args) => ask('InvokeMethod', method, args),
    release() {
      host.stdin.end();
      // One that hangs in a call never reads that.
      const limit = setTimeout(() => host.kill(), END_LIMIT);
      host.once('exit', () => clearTimeout(limit));
    },
  };
}
