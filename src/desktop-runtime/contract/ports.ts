import type { Readable } from 'node:stream';
import type { Port } from '../../foundation/ports/port.ts';
import type { Env } from './values.ts';
import type { Stop } from '../../foundation/ports/listeners.ts';
import type { Value } from '../../foundation/ports/value.ts';

export interface Service {
  readonly pid: number | null;
  readonly output: Readable | null;
  post(value: Value, ports?: Port[]): void;
  stop(): void;
  onStarted(fn: () => void): Stop;
  onFault(fn: (error: Error) => void): Stop;
  onExited(fn: (code: number) => void): Stop;
}

export interface Ports {
  pair(): [Port, Port];
  /** Starts a Node process of the app's own, which ends with the host at the latest. */
  startService(entry: string, options: { name: string; env?: Env; output?: 'inherit' | 'pipe' }): Service;
}
