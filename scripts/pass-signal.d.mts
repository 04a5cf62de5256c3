/*
 * Types for pass-signal.mjs; the call returns nothing and awaits no exit.
 */
import type { ChildProcess } from 'node:child_process';

export function passSignal(child: ChildProcess, signal: NodeJS.Signals): void;
