import { choice, nonEmptyText } from '../../../foundation/validate/namedValidators.ts';
import { payloadRead } from '../../../foundation/validate/payload.ts';
import { type Checked, rpcObject, rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import { createWindowHolds } from '../persistence/windowHolds.ts';
import { openWindowChannel } from '../transport/windowChannel.ts';
import { parseSendRecord } from './sendRecord.ts';

const sendNews = rpcObject({
  accountSlot: nonEmptyText,
  nonce: nonEmptyText,
  /**
   * `begun`: a window that holds it is about to store it. `stored`: its record is new or has changed. `withdrawn`: it
   * was deleted, or went back to a composer. `ended`: nothing of it is in the journal any more. `wanted`: the user does
   * something about it in another window than the one that delivers it. `unwanted`: they cancel it there.
   */
  what: choice('begun', 'stored', 'withdrawn', 'ended', 'wanted', 'unwanted'),
  /** With `begun`, if the words have left their composer already. */
  record: rpcOptional(payloadRead('send record', parseSendRecord)),
});

export type SendNews = Checked<typeof sendNews>;

/** What the windows tell each other of their open sends. */
export const shareSendNews = (onHeard: (news: SendNews) => void) =>
  openWindowChannel('send-news', sendNews, onHeard);

/** By logical nonce: which window looks after a send. */
export const createSendHolds = (accountSlot: string) => createWindowHolds(`send:${accountSlot}`);
