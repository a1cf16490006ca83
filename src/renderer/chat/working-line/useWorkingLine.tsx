import { useCallback, useEffect, useMemo, useState } from 'react';
import { isHiddenEntry } from '../../../card-formats/hiddenEntries.ts';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import type { RosterSnapshot } from '../../client/roster/rosterSnapshot.ts';
import type { TranscriptSnapshot } from '../../client/transcript/snapshot.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { useSteadyDeadline } from '../../platform/timing/useDeadlineRerender.ts';
import { type WorkingLineProps, PlacementKeyedIndicator } from './WorkingLine.tsx';
import { rowMeasures } from '../entry-views/shell/rowMeasures.ts';
import { streamingLengthOf } from '../plane/models/rowKeys.ts';
import type { PlaneIndicator } from '../plane/planeProps.ts';
import { roleClassOf } from '../rows/entryTraits.ts';
import type { SetupRows } from '../rows/setup/useSetupRows.ts';
import { typingIndicatorRuleOf } from './workingLineRule.ts';
import { createExpiringItemSet } from './expiringItems.ts';
import { activeGroupMembers, chatIndicatorState, memberPresenceOf } from './turnPresence.ts';

/** An answer may grow for longer than one sign of life lasts. */
const RENEWED_EVERY_CHARACTERS = 200;

/** A turn mostly ends with what was said, but the news of its end comes later. */
const PAUSE_AFTER_WORDS_MS = 1000;

export interface NewestEntry extends Pick<TranscriptSnapshot, 'installGeneration'> {
  last: TranscriptEntry | undefined;
}

type SetupFacts = Pick<SetupRows, 'flow' | 'awaitedId'>;

const named = ({ id, name }: AgentRow) => ({ id, name });

function indicatorPropsOf(
  { agentsById }: RosterSnapshot,
  agentId: string,
  sessionId: string,
  hasOpenPrompt: boolean,
  setup: SetupFacts | null,
  isChatStarting: boolean,
): WorkingLineProps | null {
  const chat = agentsById.get(agentId);
  const reports = memberPresenceOf(chat, agentsById);
  const state = chatIndicatorState(chat, sessionId, reports, hasOpenPrompt);
  const { isRunning, isComposing, isRetrying, activity } = state;
  const readers =
    reports?.filter(({ phase }) => phase === 'reading').map(({ member }) => named(member)) ?? [];
  const { visible } = typingIndicatorRuleOf({
    setup: setup?.flow ?? null,
    isSessionRunning: isRunning,
    isRunLeftoverUnderCard: setup !== null && setup.awaitedId !== null,
    isGreetingHeld: setup?.flow.flow === 'team-setup' && setup.flow.heldHead !== null,
    isModelComposing: isComposing,
    isChatStarting,
  });
  if (!chat || (visible === 'none' && readers.length === 0)) return null;
  const members = activeGroupMembers(chat, agentsById, reports);
  return {
    // What it did has failed.
    activity: isRetrying ? null : activity,
    readers,
    members: (visible !== 'none' && members.length === 0 ? [chat] : members).map(named),
    mode: isRetrying ? 'retrying' : visible === 'typing' ? 'typing' : 'working',
  };
}

/** The row under the last message while somebody works. A growing answer says that by itself. */
export function useWorkingLine(
  agentId: string,
  sessionId: string,
  { last, installGeneration }: NewestEntry,
  setup: SetupFacts | null,
): PlaneIndicator | null {
  const hasOpenPrompt = last !== undefined && roleClassOf(last) === 'user';
  const { launcher, roster, displayedRoster } = useClient();
  const isChatStarting =
    useStoreSelector(launcher.snapshots, ({ startingAgentId }) => startingAgentId === agentId) && !last;
  const select = useCallback(
    (now: RosterSnapshot) => indicatorPropsOf(now, agentId, sessionId, hasOpenPrompt, setup, isChatStarting),
    [agentId, sessionId, hasOpenPrompt, setup, isChatStarting],
  );
  const props = useStoreSelector(displayedRoster, select);
  // Its answer may go on growing while the Bot can't be reached.
  const isAtWork = useStoreSelector(roster.snapshots, select) !== null;
  const isGrowing = last?.kind === 'send-message' && last.streaming === true && last.message.content !== '';
  const signOfLife = isGrowing
    ? `${last.id}:${Math.floor((streamingLengthOf(last) ?? 0) / RENEWED_EVERY_CHARACTERS)}`
    : null;
  const isAnswerGrowing = useIsAlive(signOfLife, isAtWork);
  const hasNewWords = useIsNew(last ? wordsOf(last) : null, installGeneration);
  const hasJustSpoken = hasNewWords && setup === null && !isAnotherAtWork(props, agentId, last);
  // Right under the user's message it leads a turn, and later it trails what the Bot has said.
  const placement = !last || hasOpenPrompt ? 'leading' : 'trailing';
  return useMemo(
    () =>
      props && !isAnswerGrowing && !hasJustSpoken
        ? {
            estimatePx: rowMeasures.activityPx,
            contentKey: 'working',
            view: <PlacementKeyedIndicator {...props} indicatorPlacement={placement} />,
          }
        : null,
    [props, isAnswerGrowing, hasJustSpoken, placement],
  );
}

/** A key for what the Bot has said, which changes once it has said all of it. Null for other entries. */
const wordsOf = (entry: TranscriptEntry): string | null =>
  entry.kind === 'send-message' && !isHiddenEntry(entry) ? `${entry.id}:${entry.streaming === true}` : null;

/** In a group, others go on while one has just spoken. */
function isAnotherAtWork(props: WorkingLineProps | null, chatId: string, last: TranscriptEntry | undefined) {
  const speakerId = last?.kind === 'send-message' ? last.author?.id : undefined;
  const atWork = props ? [...props.members, ...(props.readers ?? [])] : [];
  return atWork.some(({ id }) => id !== chatId && id !== speakerId);
}

/** Whether these words came a moment ago, and weren't loaded with the conversation. */
function useIsNew(words: string | null, installGeneration: number): boolean {
  const { clock } = useClient();
  const [newest, setNewest] = useState({ words, installGeneration, untilMs: 0 });
  if (newest.words !== words || newest.installGeneration !== installGeneration) {
    const pauseMs = newest.installGeneration === installGeneration ? PAUSE_AFTER_WORDS_MS : 0;
    setNewest({ words, installGeneration, untilMs: clock.monotonicNow() + pauseMs });
  }
  return useSteadyDeadline(words === null ? null : newest.untilMs, clock);
}

/** An answer that was cut off stays marked as growing, and must not hide the Bot's next turn. */
function useIsAlive(id: string | null, isRunning: boolean): boolean {
  const { clock } = useClient();
  const [items] = useState(() => createExpiringItemSet(clock));
  useEffect(() => items.observe(id === null ? [] : [{ id }], isRunning), [items, id, isRunning]);
  useEffect(() => () => items.observe([], false), [items]);
  const released = useStore(items.released);
  return id !== null && !released.has(id);
}
