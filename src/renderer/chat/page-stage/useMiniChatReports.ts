import { useEffect, useEffectEvent, useRef } from 'react';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { PageStageTarget } from '../../client/library/pageStage.ts';
import { useClient } from '../../client/useClient.tsx';
import type { ViewedChat } from '../transcript/useSteadyAgent.ts';

type Subject = Extract<ArgsOf<'reportArtifactEngagement'>, { action: 'mini_chat_toggled' }>['subject'];

/** What the chat below is about. A file has no address of its own. */
function subjectOf(target: PageStageTarget): Subject {
  if (target.kind === 'file') return { kind: 'chat' };
  const { kind, storeId, id } = target;
  return {
    kind: 'page',
    ref:
      kind === 'canvas'
        ? { artifactType: kind, canvasId: id }
        : { artifactType: kind, storeId, documentId: id },
  };
}

/** How often the Bot has spoken since the entry that was seen last. */
export function repliesSince(entries: readonly TranscriptEntry[], seenId: string | undefined): number {
  const seenAt = entries.findLastIndex(({ id }) => id === seenId);
  return seenAt < 0 ? 0 : entries.slice(seenAt + 1).filter(({ kind }) => kind === 'send-message').length;
}

/** Reports how people use the conversation below an open page: that it unfolds, and what is read there. */
export function useMiniChatReports(
  { agent, sessionId }: ViewedChat,
  target: PageStageTarget,
  isExpanded: boolean,
): void {
  const { reports, transcript } = useClient();
  const last = useRef<{ isExpanded: boolean; seenId: string | undefined }>(null);
  const look = useEffectEvent(() => {
    const before = last.current;
    const { entries } = transcript.snapshotsFor(agent.id, { sessionId }).get();
    last.current = { isExpanded, seenId: entries.at(-1)?.id };
    if (!before || before.isExpanded === isExpanded) return;
    const subject = subjectOf(target);
    // What comes while it is unfolded is seen at once.
    const unreadCount = isExpanded ? repliesSince(entries, before.seenId) : 0;
    reports.reportArtifactEngagement({ action: 'mini_chat_toggled', subject, isExpanded, unreadCount });
    if (unreadCount > 0)
      reports.reportArtifactEngagement({
        action: 'mini_chat_reply_read',
        subject,
        surface: 'mini_chat',
        replyCount: unreadCount,
      });
  });
  useEffect(() => look(), [isExpanded]);
}
