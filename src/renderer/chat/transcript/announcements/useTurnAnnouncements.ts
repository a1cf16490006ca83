import { useEffect, useState } from 'react';
import { approvalReasonText } from '../../../../card-formats/approvalCopy.ts';
import type { SendMessageEntry } from '../../../../card-formats/transcriptEntry.ts';
import { agentDisplayName } from '../../../../foundation/model/bots/agentDisplayName.ts';
import { markdownToPlainText } from '../../../../foundation/plain-text/plainText.ts';
import { isAwaitingIn } from '../../../client/activity/awaiting.ts';
import type { Client } from '../../../client/client.ts';
import { useClient } from '../../../client/useClient.tsx';
import { texts } from '../../../platform/messages/activeCatalog.ts';
import { announce } from '../../../platform/overlays/announcements.ts';
import { text } from '../messages.ts';
import { roleClassOf } from '../../rows/entryTraits.ts';
import { isRunningIn } from '../../working-line/turnPresence.ts';
import { createNewReplyReader } from './newReplies.ts';
import { createTurnAnnouncer } from './turnAnnouncer.ts';
import type { TurnAnnouncement, TurnObservation } from './turnBaseline.ts';

const SETTLE_GRACE_MS = 1_500;
/** The rest is there to be read in the log. */
const MOST_SPOKEN_CHARACTERS = 1_000;

/** Tells a screen reader when the viewed Bot begins to work, what it answers or waits for, and how its turn ends. */
export function useTurnAnnouncements(agentId: string, sessionId: string): void {
  const client = useClient();
  const [watch] = useState(() => createTurnWatch(client));
  useEffect(() => watch(agentId, sessionId), [watch, agentId, sessionId]);
}

function createTurnWatch({ roster, transcript, selection, clock }: Client) {
  const announcer = createTurnAnnouncer({ settleGraceMs: SETTLE_GRACE_MS, clock, onSettled: announceTurn });
  let hasSpokenReply = false;
  let withdraw = () => {};

  const viewedNameOf = (agentId: string) => {
    const { agents, agentsById } = roster.snapshots.get();
    const row = selection.readCurrentAgentId() === agentId ? agentsById.get(agentId) : undefined;
    return row && agentDisplayName(row, agents.rows, texts.get()).name;
  };

  function announceTurn(agentId: string, kind: TurnAnnouncement) {
    const name = viewedNameOf(agentId);
    if (name === undefined) return;
    const isSaidAlready = kind === 'replied' && hasSpokenReply;
    hasSpokenReply = false;
    if (!isSaidAlready) withdraw = announce(texts.get().say(text[kind], { name }));
  }

  function announceReplies(agentId: string, replies: readonly SendMessageEntry[]) {
    const name = replies.length > 0 ? viewedNameOf(agentId) : undefined;
    if (name === undefined) return;
    const sentences = replies.flatMap(({ message: { content }, author }) => {
      if (typeof content !== 'string' || content === '') return [];
      const reply = markdownToPlainText(content, MOST_SPOKEN_CHARACTERS).text;
      return texts.get().say(text.reply, { name: author?.name || name, reply });
    });
    if (sentences.length === 0) return;
    hasSpokenReply = true;
    withdraw = announce(sentences.join(' '));
  }

  function announceRequest(agentId: string, reason: string) {
    const name = viewedNameOf(agentId);
    if (name === undefined) return;
    // Otherwise the end of the turn would be all that is heard.
    hasSpokenReply = true;
    withdraw = announce(texts.get().say(text.reply, { name, reply: reason }));
  }

  return (agentId: string, sessionId: string) => {
    const snapshots = transcript.snapshotsFor(agentId, { sessionId });
    const readNewReplies = createNewReplyReader();
    hasSpokenReply = false;

    const readNow = (): TurnObservation | null => {
      const row = roster.snapshots.get().agentsById.get(agentId);
      if (!row) return null;
      const { loadState, isShowingRestoredTranscript, entries } = snapshots.get();
      const last = entries.at(-1);
      const isReady = loadState === 'ready' && !isShowingRestoredTranscript;
      return {
        agentId,
        isRunning: isRunningIn(row, sessionId, last !== undefined && roleClassOf(last) === 'user'),
        lastMessageId: row.lastMessageId,
        transcript: isReady ? { state: 'ready', sessionId, entries } : { state: 'loading', sessionId },
      };
    };
    const readWait = () => {
      const row = roster.snapshots.get().agentsById.get(agentId);
      return row && isAwaitingIn(row, sessionId) ? row.awaitingUserResponse : null;
    };
    let heardWait = readWait();
    const look = () => {
      const observation = readNow();
      if (!observation) return;
      const kind = announcer.observe(observation, readNow);
      if (kind) announceTurn(agentId, kind);
      if (observation.transcript.state === 'ready')
        announceReplies(agentId, readNewReplies(observation.transcript.entries));
      const wait = readWait();
      if (wait && wait.since !== heardWait?.since)
        announceRequest(agentId, approvalReasonText(wait, texts.get()));
      heardWait = wait;
    };
    const stops = [roster.snapshots.subscribe(look), snapshots.subscribe(look)];
    look();
    return () => {
      for (const stop of stops) stop();
      announcer.observe(null);
      // The next account must not find the announcement.
      withdraw();
    };
  };
}
