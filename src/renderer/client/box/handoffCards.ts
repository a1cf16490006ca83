import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { BoxHandoff } from '../../../contracts/coordinator/foreverBox.ts';
import type { ForeverBoxSnapshot, HandBackAttempt } from './forever-box/boxRecord.ts';

export interface LiveHandoff extends BoxHandoff {
  /** The Bot or subagent whose box waits. */
  subagentId: string;
  isScreenStarting?: boolean;
}

export interface BoxHandoffCard {
  entryId: string;
  requestId: string;
  subagentId: string | null;
  instruction: string;
  /** `waiting`, `handed_back`, `dismissed`, or what else a newer box has recorded. */
  status: string;
  handBackAttempt?: HandBackAttempt;
  screen?: string;
  isScreenStarting?: true;
}

export interface HandoffFacts {
  handoffs: readonly LiveHandoff[];
  entries: readonly TranscriptEntry[];
  localResolution: ForeverBoxSnapshot['localHandoffResolution'];
  handBackAttempt: HandBackAttempt;
}

const NO_CARDS: ReadonlyMap<string, BoxHandoffCard> = new Map();

/** The hand-back cards, by the id of their entry. */
export function boxHandoffCardsOf(facts: HandoffFacts): ReadonlyMap<string, BoxHandoffCard> {
  const cards = facts.entries.flatMap((entry) => cardOf(entry, facts) ?? []);
  return cards.length === 0 ? NO_CARDS : new Map(cards.map((card) => [card.entryId, card]));
}

function cardOf(
  entry: TranscriptEntry,
  { handoffs, localResolution, handBackAttempt }: HandoffFacts,
): BoxHandoffCard | null {
  if (entry.kind !== 'send-message' || !entry.boxRequestId) return null;
  const { id: entryId, boxRequestId: requestId, boxInstruction = '' } = entry;
  const settled = { entryId, requestId, subagentId: null, instruction: boxInstruction };
  if (entry.boxResolution) return { ...settled, status: entry.boxResolution };
  const live = handoffs.find((handoff) => handoff.requestId === requestId);
  const instruction = live?.instruction || boxInstruction;
  if (localResolution?.requestId === requestId)
    return { ...settled, instruction, status: localResolution.resolution };
  if (!live) return { ...settled, status: 'handed_back' };
  return {
    ...settled,
    subagentId: live.subagentId,
    instruction,
    status: 'waiting',
    handBackAttempt,
    ...(live.screen && { screen: live.screen }),
    ...(live.isScreenStarting && { isScreenStarting: true }),
  };
}
