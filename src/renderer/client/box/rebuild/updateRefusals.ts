import type { MessageId } from '../../../../foundation/messages/defineMessages.ts';
import { text } from './messages.ts';

/** Why an update of the box was put off. */
export interface UpdateRefusal {
  reason: string;
  message: MessageId;
}

const UPDATE_REFUSALS: readonly UpdateRefusal[] = [
  { reason: 'store-not-durable', message: text.storeNotDurable },
  { reason: 'agents-busy', message: text.botsWorking },
  { reason: 'disk-full', message: text.diskFull },
];

/** A migration that the backend gave up before it touched the box begins its detail with the reason. */
export const updateRefusalOf = (detail: string): UpdateRefusal | null =>
  UPDATE_REFUSALS.find(({ reason }) => detail.startsWith(reason)) ?? null;
