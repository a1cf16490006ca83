import { expect, test, vi } from 'vitest';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import { CallOutbox } from './callOutbox.ts';
import type { Delivery, VoiceLine } from './line/voiceLine.ts';
import { ResponseScheduler, type SpeechAsk } from './line/responseScheduler.ts';

const resultsIn = (sent: readonly Delivery[]) =>
  sent.flatMap(({ frames }) => frames.map((frame) => JSON.stringify(frame).match(/"call_id":"(\w+)"/)?.[1]));

function openLine() {
  const sent: Delivery[] = [];
  const line = {
    isWritable: true,
    deliver: (delivery: Delivery) => void sent.push(delivery),
    openTheConversation: vi.fn(),
  };
  return { sent, line: line as unknown as VoiceLine };
}

test('news and written texts are reported once: when they arrive, or when the call ends without them', async () => {
  const clock = createManualClock();
  const told: string[] = [];
  const outbox = new CallOutbox(clock, 'async-update', (...delivery) => told.push(delivery.join(' ')));
  const tell = (id: string) =>
    outbox.tell(id, { callId: id, request: '', kind: 'outcome', texts: ['Done'], atMs: clock.now() });
  const { line, sent } = openLine();
  outbox.attach(line);
  tell('is spoken of at once');
  outbox.noteSpoken(sent[0]!.ask!);
  expect(told.splice(0)).toEqual(['outcome delivered']);
  tell('arrives');
  outbox.sendToolResult('tool', {}, { kind: 'silent' });
  for (let sign = 0; sign < 2; sign++) {
    await clock.advance(1500);
    outbox.noteSignOfLife();
  }
  expect(told).toEqual(['outcome delivered']);
  outbox.detach();
  outbox.forwardWrittenTurn({ entryId: 'e', text: 'Wait', atMs: clock.now() });
  outbox.close();
  outbox.close();
  expect(told).toEqual(['outcome delivered', 'text abandoned']);
});

test('results lost on a dead line are sent again on the next one, and those that arrived aren’t', async () => {
  const clock = createManualClock();
  const outbox = new CallOutbox(clock, 'async-update');
  const [first, second] = [openLine(), openLine()];
  outbox.attach(first.line);
  outbox.sendToolResult('arrived', {}, { kind: 'silent' });
  outbox.sendToolResult('unspoken', {}, { kind: 'spoken', deliversNudgeId: null, instructions: 'Say so.' });
  await clock.advance(1500);
  outbox.noteSignOfLife();
  outbox.sendToolResult('swallowed', {}, { kind: 'silent' });
  outbox.detach();
  outbox.sendToolResult('between', {}, { kind: 'silent' });
  // The next line is opening.
  await clock.advance(1500);
  outbox.noteSignOfLife();
  expect(resultsIn(first.sent)).toEqual(['arrived', 'unspoken', 'swallowed']);

  outbox.attach(second.line);
  expect(resultsIn(second.sent)).toEqual(['swallowed', 'between']);
  // The model has this result, and never came to speak of it.
  expect(second.sent[0]).toMatchObject({ frames: [], ask: { instructions: 'Say so.' } });
});

test('a restarted model gets the news and what was written, but no results for tools it never called', async () => {
  const clock = createManualClock();
  const outbox = new CallOutbox(clock, 'async-update');
  const [first, second] = [openLine(), openLine()];
  outbox.attach(first.line);
  outbox.sendToolResult('tool', {}, { kind: 'spoken', deliversNudgeId: null, instructions: null });
  outbox.deliver({ frames: [], ask: { deliversNudgeId: null, instructions: 'Go on.', isAResult: false } });
  outbox.detach();
  const texts = ['The boats are in'];
  outbox.tell('news', { callId: 'news', request: '', kind: 'outcome', texts, atMs: clock.now() });

  outbox.beginAnew(['tool', 'late']);
  outbox.sendToolResult('late', {}, { kind: 'silent' });
  outbox.attach(second.line);
  expect(second.sent).toHaveLength(1);
  expect(JSON.stringify(second.sent[0]?.frames)).toContain('The boats are in');
});

test('the model is asked to speak once at a time, when the line is quiet, and again if nobody heard it', async () => {
  const clock = createManualClock();
  const [created, settled]: [(string | undefined)[], SpeechAsk[]] = [[], []];
  let speakerIsBusy = false;
  const scheduler = new ResponseScheduler({
    clock,
    speakerIsBusy: () => speakerIsBusy,
    socketIsWritable: () => true,
    create: (instructions) => void created.push(instructions),
    onAskSettled: (ask) => void settled.push(ask),
  });
  const ask = (instructions: string, isAResult = false) =>
    scheduler.ask({ deliversNudgeId: null, instructions, isAResult });

  scheduler.callerStarted();
  ask('greet');
  ask('tell', true);
  await Promise.resolve();
  scheduler.callerStopped();
  expect(created).toEqual([]);
  scheduler.responseStarted('server');
  speakerIsBusy = true;
  scheduler.responseEnded('completed');
  expect(created).toEqual([]);
  speakerIsBusy = false;
  scheduler.advance();
  expect(created).toEqual(['tell\ngreet']);

  scheduler.responseStarted('client');
  scheduler.callerStarted();
  scheduler.responseEnded('interrupted');
  expect(settled).toEqual([]);
  scheduler.callerStopped();
  // The service didn't take the sound for speech.
  await clock.advance(2000);
  expect(created).toHaveLength(2);
  scheduler.responseStarted('client');
  scheduler.responseSpoke();
  scheduler.responseEnded('completed');
  expect(settled).toHaveLength(2);
});
