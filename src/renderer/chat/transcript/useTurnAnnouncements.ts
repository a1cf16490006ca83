import { useCallback, useEffect, useLayoutEffect, useRef } from 'react';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import type { TranscriptSnapshot } from '../../client/transcript/thread.ts';
import { announce } from '../../platform/overlays/announcements.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from '../messages.ts';
import { finishedReplies, newReplies } from './turnAnnouncements.ts';

/** Reads to a screen reader what the Bot answers, once it has said it. */
export function useTurnAnnouncements(
  { id, name, isRunning }: AgentRow,
  { entries, loadState }: TranscriptSnapshot,
): void {
  const say = useTranslate();
  const tell = useAnnouncements();
  const heard = useRef<{ id: string; replies: ReadonlyMap<string, string> }>(null);
  useEffect(() => {
    if (isRunning) tell(say(text.working, { name }));
  }, [isRunning, name, say, tell]);
  useEffect(() => {
    if (loadState !== 'ready') return;
    const replies = finishedReplies(entries);
    const fresh = heard.current?.id === id ? newReplies(heard.current.replies, replies) : [];
    heard.current = { id, replies };
    if (fresh.length > 0) tell(say(text.replied, { name, reply: fresh.join(' ') }));
  }, [id, name, entries, loadState, say, tell]);
}

/** They go with the conversation: whoever signs in next must not come upon them. */
function useAnnouncements(): (message: string) => void {
  const withdraw = useRef(() => {});
  useLayoutEffect(() => () => withdraw.current(), []);
  return useCallback((message) => {
    withdraw.current = announce(message);
  }, []);
}
