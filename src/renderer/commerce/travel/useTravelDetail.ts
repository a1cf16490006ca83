import { useEffect, useEffectEvent } from 'react';
import type { CardKind, CardOfKind } from '../../../card-formats/resultCard.ts';
import { cardListOf } from '../../../card-formats/entryCards.ts';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { useTravelDetailAsk } from '../../chat/answers/useTravelDetailAsk.ts';
import { hasLanded } from '../../chat/cards/actions/askAgent.ts';
import { useAskAgent } from '../../chat/cards/actions/useAskAgent.ts';
import { useEntriesSelector } from '../../chat/cards/actions/useEntriesSelector.ts';
import type { CardPosition } from '../../chat/cards/cardKind.ts';
import { arePricesStale } from '../../chat/cards/travel/travelPrices.ts';
import { useCardFacts } from '../../chat/cards/message/useCardFacts.ts';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { roleClassOf } from '../../chat/rows/entryTraits.ts';
import { isRunningIn } from '../../chat/working-line/turnPresence.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { useNowMs } from '../../platform/timing/useNowMs.ts';

type Entries = readonly TranscriptEntry[];

/** Recorded instead of the number of answered asks, when an ask couldn't be sent. */
const NOT_SENT = 'not-sent';

/** The newest card of a kind that is about the item with this key. */
export const newestCardBy =
  <Kind extends CardKind>(kind: Kind, keyOf: (card: CardOfKind<Kind>) => string) =>
  (entries: Entries, itemKey: string): CardOfKind<Kind> | undefined => {
    for (const entry of entries.toReversed()) {
      const found = cardListOf(entry)?.items.findLast(
        ({ card }) => card.kind === kind && keyOf(card as CardOfKind<Kind>) === itemKey,
      );
      if (found) return found.card as CardOfKind<Kind>;
    }
    return undefined;
  };

/**
 * Finds the prompts that contain this text, also those from another window. `replied`: how many of them came before the
 * Bot's last message. `isLast`: no other prompt has followed the last one, or the Bot hasn't spoken since.
 */
export function asksIn(entries: Entries, piece: string): { replied: number; isLast: boolean } {
  const lastReply = entries.findLastIndex((entry) => roleClassOf(entry) === 'assistant');
  const prompts = entries.flatMap((entry, place) =>
    entry.kind === 'message' && entry.role === 'user' ? { isAsk: entry.content.includes(piece), place } : [],
  );
  const asks = prompts.filter(({ isAsk }) => isAsk);
  const replied = asks.filter(({ place }) => place < lastReply).length;
  return { replied, isLast: asks.length > replied || prompts.at(-1)?.isAsk === true };
}

export interface TravelDetailOptions<Card> {
  at: CardPosition;
  family: string;
  /** The area under which a failed ask is reported. */
  area: string;
  /** Names the item with its dates, as the details do. */
  itemKey: string;
  /** Must stay the same from one render to the next. */
  newestIn: (entries: Entries, itemKey: string) => Card | undefined;
  /** The prompt, and what stands for it in the conversation. */
  request: readonly [prompt: string, displayText: string];
  /** Asks as soon as the stage opens, unless the conversation has details that still hold. */
  asksAtOnce: boolean;
}

/** What the Bot has found out about an item of a stage, and the way to have it look. */
export function useTravelDetail<Card extends { goodUntilMs: number }>(options: TravelDetailOptions<Card>) {
  const { at, family, area, itemKey, newestIn, request, asksAtOnce } = options;
  const [prompt, displayText] = request;
  const card = useEntriesSelector(itemKey, newestIn);
  // The last line is the tag that names the item.
  const { replied, isLast } = useEntriesSelector(prompt.slice(prompt.lastIndexOf('\n') + 1), asksIn);
  const isBotBusy = useStoreSelector(useClient().roster.snapshots, ({ agentsById }) => {
    const row = agentsById.get(at.agentId);
    return row !== undefined && isRunningIn(row, at.sessionId, false);
  });
  const nowMs = useNowMs();
  const isStale = card !== undefined && arePricesStale(card, { isSuperseded: false, nowMs });
  const asks = useTravelDetailAsk({ agentId: at.agentId, family, shownKey: itemKey });
  const isFresh = card !== undefined && !isStale;
  const isAnswered = replied > Number(asks.shown) && !isBotBusy;
  const hasFailed = asks.shown === NOT_SENT;
  const isAwaited = asks.shown !== undefined && !hasFailed && !isAnswered;
  const isChecking = !isFresh && (isAwaited || (isLast && isBotBusy));

  const askAgent = useAskAgent({ keepsPlace: true });
  const { holdEntry } = useTranscriptInteractions();
  const isOthers = useCardFacts().othersEntryIds.has(at.entryId);
  const canAsk = askAgent !== null && !isOthers;
  async function ask() {
    if (!canAsk || isChecking) return;
    asks.record(String(replied));
    // Otherwise the card would be gone from sight when the stage closes.
    holdEntry?.(at.entryId, 'always');
    if (!(await hasLanded(area, askAgent(prompt, displayText)))) asks.record(NOT_SENT);
  }

  const onOpen = useEffectEvent(() => {
    if (asksAtOnce && !isFresh) void ask();
  });
  useEffect(() => onOpen(), [itemKey]);

  return {
    card,
    isStale,
    isChecking,
    hasFailed,
    ask: canAsk ? () => void ask() : null,
  };
}
