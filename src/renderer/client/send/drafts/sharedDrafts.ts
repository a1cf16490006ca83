import { nonEmptyText, positiveInteger } from '../../../../foundation/validate/namedValidators.ts';
import { payloadRead } from '../../../../foundation/validate/payload.ts';
import { type Checked, rpcNullable, rpcObject } from '../../../../foundation/validate/rpcValidator.ts';
import { openWindowChannel } from '../../transport/windowChannel.ts';
import { parseDraftSlot } from './storedDraft.ts';

const changedDraft = rpcObject({
  slotKey: nonEmptyText,
  revision: positiveInteger,
  slot: payloadRead('draft slot', parseDraftSlot),
});
/** `changed` is null when a window has opened, and asks for the drafts that it may not find in the storage yet. */
const news = rpcObject({ accountSlot: nonEmptyText, changed: rpcNullable(changedDraft) });

export type DraftNews = Checked<typeof news>;

/** A conversation has one draft in all windows. Otherwise a prompt sent from one would stand in the other, ready to be sent again. */
export const shareDrafts = (onNews: (told: DraftNews) => void) =>
  openWindowChannel('composer-drafts', news, onNews);
