import type { Stop } from '../../foundation/ports/listeners.ts';
import { isJsonValue, type JsonValue } from '../../foundation/validate/json.ts';
import { choice, number, text } from '../../foundation/validate/namedValidators.ts';
import { payloadMatching } from '../../foundation/validate/payload.ts';
import { type Checked, rpcObject } from '../../foundation/validate/rpcValidator.ts';
import { rpcVariants } from '../../foundation/validate/rpcVariants.ts';

/** What a page of the app and the host say to each other about the guest pages in it. */

/** For the pages of the user's box. */
export const LOCKED_DOWN_PARTITION = 'locked-down';
/** For sites that the user works in. */
export const BROWSING_PARTITION = 'browsing';
export type GuestPartition = typeof LOCKED_DOWN_PARTITION | typeof BROWSING_PARTITION;

const json = payloadMatching<JsonValue>('JSON value', isJsonValue);

export const guestRequest = rpcVariants('kind', {
  attach: { url: text, partition: choice(LOCKED_DOWN_PARTITION, BROWSING_PARTITION) },
  send: { id: number, channel: text, value: json },
  run: { id: number, script: text },
  end: { id: number },
});
export type GuestRequest = Checked<typeof guestRequest>;

/** The answer to `attach`: the guest's number, and the attributes of the frame that shows it. */
export const attachedGuest = rpcObject({ id: number, src: text, sandbox: text, allow: text });
export type AttachedGuest = Checked<typeof attachedGuest>;

export const guestEvent = rpcVariants('kind', {
  navigated: { id: number, url: text },
  'document-ready': { id: number },
  'load-failed': { id: number },
  /** The guest's process has died, or the host has ended it. */
  gone: { id: number },
  note: { id: number, channel: text, value: json },
});
export type GuestEvent = Checked<typeof guestEvent>;

export interface GuestLine {
  ask(request: GuestRequest): Promise<unknown>;
  onEvent(fn: (event: unknown) => void): Stop;
}
