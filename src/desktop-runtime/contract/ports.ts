import type { Readable } from 'node:stream';
import type { Env, Stop, Value } from './values.ts';

/**
 * One end of a line between two processes. Values arrive in order and wait until `start`. A port that is posted
 * to somebody belongs to the receiver. The other end hears of a close, also when its process dies.
 */
export interface Port {
  /** Dropped once either end has closed. */
  post(value: Value, ports?: Port[]): void;
  onValue(fn: (value: Value, ports: readonly Port[]) => void): Stop;
  onClosed(fn: () => void): Stop;
  start(): void;
  close(): void;
}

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
