import { choice, nonEmptyText } from '../../../foundation/validate/namedValidators.ts';
import { type Checked, rpcObject } from '../../../foundation/validate/rpcValidator.ts';
import { openWindowChannel } from '../transport/windowChannel.ts';

const sendNews = rpcObject({
  accountSlot: nonEmptyText,
  nonce: nonEmptyText,
  /**
   * `stored`: its record is new or has changed. `withdrawn`: it was deleted, or went back to a composer. `wanted`: the
   * user does something about it in another window than the one that delivers it.
   */
  what: choice('stored', 'withdrawn', 'wanted'),
});

export type SendNews = Checked<typeof sendNews>;

/** What the windows tell each other of their open sends. */
export const shareSendNews = (onHeard: (news: SendNews) => void) =>
  openWindowChannel('send-news', sendNews, onHeard);
