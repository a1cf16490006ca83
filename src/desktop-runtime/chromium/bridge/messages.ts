import type { PortFrame } from '../../../foundation/ports/portFrame.ts';
import type { Value } from '../../../foundation/ports/value.ts';

/**
 * A document and the host talk over the binding at first, since that is there from the first script on. Meanwhile
 * they open a socket, which takes half the time; "moved" is the last word over the binding, until the socket is lost.
 */
export type ToHost =
  | readonly ['call', id: number, channel: string, value: Value]
  | readonly ['note', channel: string, value: Value]
  | readonly ['path', id: number, file: number]
  | readonly ['frame', PortFrame]
  | readonly ['moved']
  | readonly ['lost', address: string];

/** `ends` are the numbers of the ports that come along. */
export type ToBridge =
  | readonly ['answer', id: number, value: Value]
  | readonly ['refusal', id: number, reason: string]
  | readonly ['told', channel: string, value: Value, ends: readonly number[]]
  | readonly ['frame', PortFrame]
  | readonly ['socket', address: string];

/** Handed to the scripts of one page as constants. */
export interface PageSetup {
  /** The name under which the bridge's world and the page's own meet. */
  door: string;
}

export interface BridgeSetup extends PageSetup {
  args: readonly string[];
  /** Shows that a request comes from the bridge. */
  key: string;
}

export const NOW_PATH = '/now/';
export const KEY_HEADER = 'x-bridge-key';
