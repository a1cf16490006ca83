import { useEffect, useRef } from 'react';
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
  const heard = useRef<{ id: string; replies: ReadonlyMap<string, string> }>(null);
  useEffect(() => {
    if (isRunning) announce(say(text.working, { name }));
  }, [isRunning, name, say]);
  useEffect(() => {
    if (loadState !== 'ready') return;
    const replies = finishedReplies(entries);
    const fresh = heard.current?.id === id ? newReplies(heard.current.replies, replies) : [];
    heard.current = { id, replies };
    if (fresh.length > 0) announce(say(text.replied, { name, reply: fresh.join(' ') }));
  }, [id, name, entries, loadState, say]);
}
