import { useCallback, useState } from 'react';
import { taskOfSession } from '../../../../foundation/model/bots/sessionIds.ts';
import { type AgentRow, unreadSinceOf } from '../../../client/roster/agentRow.ts';
import type { ThreadId } from '../../../client/transcript/transcriptKey.ts';
import { useClient } from '../../../client/useClient.tsx';
import type { UnreadLine } from './heldBoundary.ts';
import { useHeldUnreadBoundary } from './heldBoundary.ts';

export interface UnreadLineState {
  line: UnreadLine | null;
  noteInView: (isInView: boolean) => void;
  dismiss: () => void;
  onLeft: () => void;
}

/** In a chat that nobody has opened yet, all is new, and a line above its first words would say nothing. */
function newsBeganAt(agent: AgentRow | undefined): number | null {
  const since = unreadSinceOf(agent);
  return since !== null && agent && since > agent.createdAt ? since : null;
}

/** Where the news began when the chat was opened. The line stays there until the user writes or puts it away. */
export function useUnreadLine({ agentId, sessionId }: ThreadId, isSending: boolean): UnreadLineState {
  const { roster } = useClient();
  // Opening marks the chat as read, so this is asked once. The Bot's roster row only knows about its main chat.
  const [boundaryAt, setBoundaryAt] = useState(() =>
    taskOfSession(sessionId) === null ? newsBeganAt(roster.agentNow(agentId)) : null,
  );
  if (isSending && boundaryAt !== null) setBoundaryAt(null);
  const { line, observe, leave } = useHeldUnreadBoundary<'in-view'>(boundaryAt);
  return {
    line,
    noteInView: useCallback((isInView) => observe(isInView ? 'in-view' : null), [observe]),
    dismiss: useCallback(() => setBoundaryAt(null), []),
    onLeft: leave,
  };
}
