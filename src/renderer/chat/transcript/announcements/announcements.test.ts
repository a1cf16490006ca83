import { expect, test } from 'vitest';
import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import { createNewReplyReader } from './newReplies.ts';
import { createTurnAnnouncer } from './turnAnnouncer.ts';

const reply = (seq: number, streaming = false): TranscriptEntry => ({
  kind: 'send-message',
  id: `r${seq}`,
  seq,
  streaming,
  message: { type: 'text', content: 'Yes' },
});

test.each([
  ['idle run idle reply wait', ['started', 'replied']],
  ['idle run idle wait reply idle', ['started', 'stopped', 'replied']],
  ['run idle wait', ['finished']],
  ['idle run idle run wait', ['started', 'started']],
  ['idle run idle leave wait', ['started']],
])('“%s” is announced as %s', async (steps, expected) => {
  const clock = createManualClock();
  const heard: string[] = [];
  const announcer = createTurnAnnouncer({
    settleGraceMs: 100,
    clock,
    onSettled: (_, kind) => heard.push(kind),
  });
  let entries = [reply(1)];
  for (const step of steps.split(' ')) {
    if (step === 'wait') await clock.advance(100);
    else if (step === 'leave') announcer.observe(null);
    else {
      if (step === 'reply') entries = [...entries, reply(2)];
      const transcript = { state: 'ready', sessionId: '', entries } as const;
      const kind = announcer.observe({
        agentId: 'a',
        isRunning: step === 'run',
        lastMessageId: null,
        transcript,
      });
      if (kind) heard.push(kind);
    }
  }
  expect(heard).toEqual(expected);
});

test('a reply is announced once, when it is complete, and older pages never are', () => {
  const read = createNewReplyReader();
  const windows = [
    [reply(5), reply(6, true)],
    [reply(5), reply(6, true)],
    [reply(1), reply(5), reply(6)],
    [reply(1), reply(5), reply(6), reply(7), reply(8, true)],
  ];
  expect(windows.map((entries) => read(entries).map(({ id }) => id))).toEqual([[], [], ['r6'], ['r7']]);
});
