import { parentOfSession } from '../../../foundation/model/bots/sessionIds.ts';
import { isUsedUp } from '../../../foundation/model/accounts/usedPercent.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { entryTimestampOf } from '../rows/entryTraits.ts';
import { appendToRead } from './appendToRead.ts';
import type { Tray } from './tray.ts';
import { text } from './messages.ts';
import { chatOfFailure, rollsBackOtherChat, trayFromTurnFailure } from './turnFailureTray.ts';

/** Whether a later answer has overtaken the failure. What couldn't be delivered to a channel stays undelivered. */
const isOvertaken = ({ createdAt, errorKind }: Tray, answeredAtMs: number) =>
  createdAt < answeredAtMs && !errorKind?.startsWith('channel_');

const isOwnLimit = ({ errorKind, usageLimit }: Tray) => errorKind === 'usage_limit' && !usageLimit;
const withoutLimit = ({ kind, id, agentId, createdAt }: Tray, title: string): Tray => ({
  kind,
  id,
  agentId,
  createdAt,
  title,
  detail: '',
  isLifted: true,
});

/** What stands over the composer of one conversation, because something went wrong. */
export function useChatTrays(agentId: string, sessionId: string): readonly Tray[] {
  const texts = useTexts();
  const { trays, roster, transcript, weeklyUsage } = useClient();
  const answeredAtMs = useStoreSelector(transcript.snapshotsFor(agentId, { sessionId }), ({ entries }) => {
    const answer = entries.findLast(({ kind }) => kind === 'send-message');
    return (answer && entryTimestampOf(answer)) ?? 0;
  });
  const chat = useStoreSelector(roster.snapshots, ({ agentsById }) => {
    const row = agentsById.get(agentId);
    return { isTeammateBot: row?.viewerIsOwner === false, canStartFresh: row?.isGroup === false, sessionId };
  });
  const failures = useStore(trays.turnFailures).filter(
    (failure) => failure.agentId === agentId && failure.sessionId === parentOfSession(sessionId),
  );
  const places = useStoreSelector(transcript.conversationFor(agentId, { sessionId }), (conversation) =>
    failures.map((failure) => {
      const place = chatOfFailure(failure, () => conversation.entries);
      return {
        isHere: place === sessionId || transcript.showsThreads(agentId, sessionId),
        rollsBackAnother:
          failure.canRollBack === true && rollsBackOtherChat(failure, place, conversation.entries),
      };
    }),
  );
  const ofTurns = failures.flatMap((failure, at) => {
    const { isHere, ...place } = places[at]!;
    return isHere ? trayFromTurnFailure(texts, failure, { ...chat, ...place }) : [];
  });
  const all = shownValue(appendToRead<Tray>(useStore(trays.snapshots), ofTurns)) ?? [];
  const beforeMoreUsage = useStore(trays.beforeMoreUsage);
  const hasUsageLeft = useStoreSelector(weeklyUsage.snapshots, (state) => {
    const usage = shownValue(state);
    return usage?.hasNonZeroIncludedLimit === true && !isUsedUp(usage.percentUsed);
  });
  // The box keeps trays across a start, and usage may have come back in between.
  const isLifted = (tray: Tray) =>
    beforeMoreUsage.has(tray.id) || (hasUsageLeft && tray.createdAt < trays.startedAtMs);
  return all
    .filter((tray) => tray.agentId === agentId && !isOvertaken(tray, answeredAtMs))
    .map((tray) =>
      isOwnLimit(tray) && isLifted(tray) ? withoutLimit(tray, texts.say(text.unanswered)) : tray,
    );
}
