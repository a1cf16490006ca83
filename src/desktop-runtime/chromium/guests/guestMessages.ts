import type { Value } from '../../../foundation/ports/value.ts';

/** The function by which a guest's bridge calls the host. No other world has it. */
export const GUEST_BINDING = 'tambGuestHost';

/** Guests have no way to the loopback server, so all of this travels over DevTools. */
export type FromGuest =
  | readonly ['note', channel: string, value: Value]
  | readonly ['call', id: number, channel: string, value: Value]
  /** The guest has got or lost the focus, which the app's page doesn't hear of. */
  | readonly ['focus'];

export interface GuestSetup {
  door: string;
  args: readonly string[];
}
