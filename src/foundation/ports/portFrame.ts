import type { Value } from './value.ts';

/**
 * What crosses a line between the host and another process that holds ports. Each end of a port has a number of
 * its own, never used again: the host counts up from 1 for the ends that it gives away, the other side down from −1.
 * `ends` are the ports that travel with a value.
 */
export type PortFrame =
  { kind: 'value'; end: number; value: Value; ends: readonly number[] } | { kind: 'close'; end: number };
