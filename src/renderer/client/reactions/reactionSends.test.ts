import { expect, test } from 'vitest';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { shownReactionsOf } from './entryReactions.ts';
import { createReactionSends } from './reactionSends.ts';

const thread = { agentId: 'bot', sessionId: '' };
const reactor = { by: 'me', isMine: (by: string) => by === 'me' };
const entryWith = (emoji: string | null): TranscriptEntry => ({
  id: 'e',
  kind: 'message',
  content: '',
  reactions: emoji ? [{ emoji, by: 'me' }] : [],
});

/** Plays the steps against a server that toggles. An emoji is a tap; the rest is what happens to the send in flight. */
async function play(steps: string) {
  const clock = createManualClock();
  const sent: string[] = [];
  const shown: string[] = [];
  let [server, entry, reads, failures] = [null as string | null, entryWith(null), 0, 0];
  let reply = Promise.withResolvers<void>();
  const sends = createReactionSends({
    clock,
    send({ emoji }) {
      sent.push(emoji);
      reply = Promise.withResolvers();
      return reply.promise;
    },
    transcript: { readSequence: () => reads, rereadEntry: async () => {} },
    onFailed: () => failures++,
  });
  const happenings: Record<string, () => unknown> = {
    applied: () => (server = server === sent.at(-1) ? null : sent.at(-1)!),
    ack: () => reply.resolve(),
    fail: () => reply.reject(new Error('no reply')),
    echo() {
      const before = entry;
      entry = entryWith(server);
      sends.reconcile(thread, entry, before);
    },
    read() {
      entry = entryWith(server);
      sends.settleRead({ ...thread, readSequence: ++reads, entries: [entry] });
    },
    'stale-read': () => sends.settleRead({ ...thread, readSequence: reads, entries: [entry] }),
    wait: () => clock.advance(6_000),
    'removed-elsewhere': () => (server = null),
    'task-clears': () => sends.clearThread('bot', 'task:t'),
  };
  for (const step of steps.split(' ')) {
    await (
      happenings[step] ??
      (() => sends.toggleReaction({ ...thread, entryId: 'e', emoji: step, entry, reactor }))
    )();
    await clock.advance(0);
    const now = shownReactionsOf(entry, [...sends.pending.get().values()][0])[0]?.emoji ?? '-';
    if (now !== shown.at(-1)) shown.push(now);
  }
  return { sent: sent.join(''), shown: shown.join(''), failures, open: sends.pending.get().size, server };
}

test.each([
  ['👍 applied ack echo', '👍', '👍', '👍', 0],
  ['👍 applied echo ack 👍 applied ack echo', '👍👍', '👍-', null, 0],
  ['👍 🎉 🔥 applied ack echo applied ack echo', '👍🔥', '👍🎉🔥', '🔥', 0],
  ['👍 🎉 👍 applied ack echo', '👍', '👍🎉👍', '👍', 0],
  ['👍 fail read', '👍', '👍-', null, 1],
  ['👍 task-clears fail read', '👍', '👍-', null, 1],
  ['👍 applied echo fail', '👍', '👍', '👍', 0],
  // The reply is lost and the user taps again: a second toggle would take the reaction away.
  ['👍 applied fail 👍 stale-read read', '👍', '👍-👍', '👍', 1],
  ['👍 fail 👍 read applied ack echo', '👍👍', '👍-👍', '👍', 1],
  ['👍 👍 applied fail read applied ack echo', '👍👍', '👍-', null, 0],
  // Another device takes the reaction away before the reply has come, and so does the user here: a toggle would add it.
  ['👍 applied echo removed-elsewhere 👍 echo ack read', '👍', '👍-', null, 0],
  ['👍 applied ack wait read', '👍', '👍', '👍', 0],
  ['👍 ack wait wait wait wait', '👍', '👍-', null, 0],
])('what is sent and shown after “%s”', async (steps, sent, shown, server, failures) => {
  expect(await play(steps)).toEqual({ sent, shown, server, failures, open: 0 });
});
