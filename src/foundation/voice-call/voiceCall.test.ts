import { expect, it } from 'vitest';
import { createManualClock } from '../timing/testing/manualClock.ts';
import { VoiceCallAttachmentMention } from './attachmentMention.ts';
import { TextForwardBatcher } from './forwardBatcher.ts';
import { handoffSeedFrames } from './handoffSeeds.ts';
import { splitHeardTranscript } from './heardTranscript.ts';
import { type NudgeKind, VoiceCallItemSeeding } from './itemSeeding.ts';
import { SeededNudgeQueue } from './nudgeQueue.ts';
import { isDialableLine, lineProtocols, secretOfProtocols } from './realtimeWire.ts';
import { VoiceCallRequest } from './taskRequest.ts';
import { VoiceCallThinkingNotes } from './thinkingNotes.ts';
import { type CallerItems, type CallTurn, VoiceCallTranscriptPlacement } from './transcriptPlacement.ts';
import { watchVoiceCallWorkers } from './workerWatch.ts';

it('takes a task of up to 2000 characters, and tells the model what is wrong with others', () => {
  const longest = 'a'.repeat(2000);
  expect(VoiceCallRequest.parse(` ${longest} `, '  ')).toEqual({ status: 'accepted', request: longest });
  expect(VoiceCallRequest.parse(`${longest}a`)).toMatchObject({ status: 'rejected' });
  expect(VoiceCallRequest.fromToolArguments('{"request":"Buy tea","to":" Wren "}')).toEqual({
    status: 'accepted',
    request: 'Buy tea',
    to: 'Wren',
  });
  expect(VoiceCallRequest.fromToolArguments('not JSON')).toEqual(VoiceCallRequest.parse('  '));
});

const queueOf = (...kinds: NudgeKind[]) => {
  const queue = new SeededNudgeQueue();
  for (const [at, kind] of kinds.entries())
    queue.push({ nudgeId: `${at}`, callId: `c${at}`, request: '', kind, text: `${kind} ${at}` });
  return queue;
};

it('gives each group of news the id of its last item worth saying, and drains it once', () => {
  const queue = queueOf('ack', 'progress', 'overheard', 'outcome', 'ack');
  const drained = queue.drainBatches(0);
  expect(drained.map(({ nudgeId, seed }) => [nudgeId, seed.texts])).toEqual([
    ['4', ['ack 0', 'ack 4']],
    ['3', ['progress 1', 'outcome 3']],
    ['2', ['overheard 2']],
  ]);
  expect(queue.size).toBe(0);
  expect(queue.drainBatches(0)).toEqual([]);
});

it('has the service speak about results, and adds other news silently', () => {
  const atMs = Date.UTC(2025, 2, 1, 12) + 750;
  const [outcome] = queueOf('outcome').drainBatches(atMs);
  const spoken = VoiceCallItemSeeding.frames(outcome!.seed, 'async-update');
  expect(spoken).toHaveLength(1);
  expect(JSON.stringify(spoken)).toContain('work_landed');
  const [overheard] = queueOf('overheard').drainBatches(atMs);
  const [call, output] = VoiceCallItemSeeding.frames(overheard!.seed, 'async-update');
  expect(call).toMatchObject({ item: { type: 'function_call', call_id: 'c0' } });
  expect(output).toMatchObject({
    item: { output: '{"status":"in progress","steps":["overheard 0"],"at":"2025-03-01T12:00:00Z"}' },
  });
});

it('merges a turn that the service transcribes again, unless it was already relayed', () => {
  const turns: CallTurn[] = [{ id: 't1', speaker: 'user', text: 'book a [coughs] table', atMs: 10 }];
  const items: CallerItems = new Map([['one', { kind: 'current', turnId: 't1' }]]);
  const place = (text: string, itemId: string | null, relayedUntilMs = 0, known = items) =>
    VoiceCallTranscriptPlacement.place(turns, known, { itemId, text, newTurnId: 't2', relayedUntilMs });

  const merged = place('Book a table for two', 'two');
  expect(merged.placement).toMatchObject({ kind: 'merge', turnId: 't1' });
  expect(place('Book a', 'one', 0, merged.items).placement).toEqual({ kind: 'drop' });
  expect(place('Book a table for three', 'two', 0, merged.items).placement.kind).toBe('update');
  for (const other of [
    place('Book a table for two', 'two', 10),
    place('table for two', 'two'),
    place('x', null),
  ])
    expect(other.placement).toMatchObject({ kind: 'append', turnId: 't2' });
  expect(VoiceCallTranscriptPlacement.opensWithWordsOf('予約', '予約したい')).toBe(true);
});

it.each([
  ['One two, three four.', 500, 1000, false, 'One two,'],
  ['One two, three four.', 1000, 1000, false, 'One two, three four.'],
  ['One two, three four.', 5000, 1000, true, 'One two, three'],
  ['He said “no” twice', 500, 1000, false, 'He said'],
  ['予約しました', 500, 1000, false, '予約し'],
  ['One two', 0, 1000, false, ''],
])('splits "%s" where the sound stopped', (text, endMs, totalMs, isGenerating, heardPrefix) => {
  const split = splitHeardTranscript(text, endMs, totalMs, isGenerating);
  expect(split.heardPrefix).toBe(heardPrefix);
  expect(split.heardPrefix.length + split.unheardSuffix.length).toBeGreaterThanOrEqual(text.length - 1);
});

it('forwards files together with the text of their batch, and a lone file soon', async () => {
  const clock = createManualClock();
  const forwarded: string[] = [];
  const batcher = new TextForwardBatcher({
    ...clock,
    forward: ({ entryId, text }) => forwarded.push(`${entryId}: ${text}`),
  });
  const add = (entryId: string, batchId: string, kind: 'text' | 'file') =>
    batcher.add({ entryId, batchId, kind, text: entryId });
  add('a', 'b1', 'file');
  add('b', 'b1', 'file');
  add('c', 'b1', 'text');
  add('d', 'b2', 'file');
  expect(forwarded).toEqual(['a: a\nb\nc']);
  await clock.advance(250);
  expect(forwarded).toEqual(['a: a\nb\nc', 'd: d']);
});

it.each([
  [['/files/tea.png', 'tea.png', 2400], '[image: tea.png, 2.4 kB]'],
  [[`${'ab'.repeat(16)}.mp3`], '[audio: an unnamed audio]'],
  [['notes.xyz', undefined, 3_200_000], '[file: notes.xyz, 3.2 MB]'],
] as const)('mentions a file as %j', ([path, name, size]: readonly [string, string?, number?], mention) => {
  expect(VoiceCallAttachmentMention.of(path, name, size)).toBe(mention);
});

it('seeds a handed-over call with its brief, unless that is empty', () => {
  expect(handoffSeedFrames({ brief: ' ', openAsk: 'Find a hotel', atMs: 0 })).toEqual([]);
  const types = handoffSeedFrames({ brief: 'Trip to Porto', openAsk: 'Find a hotel', atMs: 0 });
  expect(types.map(({ item }) => item.type)).toEqual([
    'message',
    'function_call',
    'function_call_output',
    'function_call',
    'function_call_output',
  ]);
});

it('names the removal of a thinking note after the note', () => {
  expect(VoiceCallThinkingNotes.deleteFrame('thinking-note-7')).toEqual({
    type: 'conversation.item.delete',
    event_id: 'thinking-note-delete-7',
    item_id: 'thinking-note-7',
  });
  expect(VoiceCallThinkingNotes.deleteEventId('abc')).toBe('thinking-note-delete-abc');
  for (const [error, isGone] of [
    [' Item not found: it was removed', true],
    ['item not foundable', false],
  ] as const)
    expect(VoiceCallThinkingNotes.deleteFoundNothing(error)).toBe(isGone);
});

it('watches each worker once, and again if it comes back', () => {
  let workers = [{ agentId: 'a' }];
  let changed = () => {};
  const log: string[] = [];
  const watch = watchVoiceCallWorkers({
    workers: () => workers,
    watchWorker(agentId) {
      log.push(`+${agentId}`);
      return { dispose: () => log.push(`-${agentId}`) };
    },
    onItems() {},
    onNote() {},
    subscribeWorkers(listener) {
      changed = listener;
      return () => log.push('end');
    },
  });
  for (const next of [['a', 'b'], ['b'], ['a', 'b']]) {
    workers = next.map((agentId) => ({ agentId }));
    changed();
  }
  watch.dispose();
  expect(log.join(' ')).toBe('+a +b -a +a end -b -a');
});

it('encodes any secret as valid WebSocket subprotocols', () => {
  const secret = 'käse/=+?'.repeat(5);
  const protocols = lineProtocols(secret);
  expect(protocols.join('')).toMatch(/^[\w.-]+$/);
  expect(secretOfProtocols(protocols)).toBe(secret);
  expect(secretOfProtocols(protocols.slice(1))).toBeNull();
});

it.each([
  ['wss://speech.example/line', true],
  ['ws://127.0.0.1:4000/line', true],
  ['ws://speech.example/line', false],
  ['wss://me:pass@speech.example', false],
  ['https://speech.example', false],
])('dials %s: %s', (address, isDialable) => {
  expect(isDialableLine(address)).toBe(isDialable);
});
