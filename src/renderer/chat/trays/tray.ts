import type { BoxTray } from '../../../contracts/coordinator/methods/trays.ts';
import type {
  FailureButton,
  TurnDenial,
  TurnFailureRecord,
} from '../../../contracts/coordinator/turnFailureRecord.ts';

export type ConversationAction =
  { kind: 'start-fresh'; sessionId: string } | { kind: 'roll-back'; sessionId: string; fromSeq?: number };

export type TrayAction = (FailureButton | ConversationAction) & { emphasis?: 'primary' };

export interface UsageLimitFacts {
  account?: TurnFailureRecord['account'];
}

/** A failure that stands over the composer: one of the box, or one made from a turn that failed on the backend. */
export interface Tray extends BoxTray, Pick<TurnDenial, 'usageLimitKind' | 'unifiedMoreUsage'> {
  actions?: readonly TrayAction[];
  isUnpaidInvoice?: true;
  turnFailureCode?: 'rate_limit';
  hasDenyReason?: true;
  /** The same prompt would be refused again. */
  isFinal?: true;
  usageLimit?: UsageLimitFacts;
  /** The failure was a usage limit, and the user has more usage since. Only its prompt still has no answer. */
  isLifted?: true;
}

export interface RepeatedTray {
  /** The newest of the trays that say the same. */
  tray: Tray;
  ids: readonly string[];
}

/** Trays that say the same are drawn once, in the place of the first. */
export function foldRepeats(trays: readonly Tray[]): RepeatedTray[] {
  const groups = Map.groupBy(trays, ({ title, detail, actions }) => JSON.stringify([title, detail, actions]));
  return Array.from(groups.values(), (alike) => ({ tray: alike.at(-1)!, ids: alike.map(({ id }) => id) }));
}
