import { expect, test, vi } from 'vitest';
import type { SynthesizedSpeech } from '../../../../contracts/host/methods/speech.ts';
import { realClock } from '../../../../foundation/clock.ts';
import { createCell } from '../../../../foundation/resources/cell.ts';
import { createVoiceFloor } from '../voiceFloor.ts';
import { createMemoTelemetry } from './memoTelemetry.ts';
import type { Playback, ReadAloudRequest, WarmupStates } from './readAloud.ts';
import { spokenFormOf } from './readAloudText.ts';
import {
  charOffsetAtPosition,
  positionAtCharOffset,
  type SpokenSegment,
  splitReadAloudSegments,
  totalDurationMs,
} from './segments.ts';
import { createVoiceMemoPlayer } from './voiceMemoPlayer.ts';

test.each([
  [
    'See [the guide](https://x.example) and `npm start`:\n```js\ncode()\n```\n**Good** luck.',
    /^See the guide and npm start:\s+Good luck\.$/,
  ],
  ['```\nonly code\n```', /^$/],
  ['After a year:\n$$\nB = L(1+r)\n$$\nThat is all.', /^After a year:\s+That is all\.$/],
  ['Of \\(r\\) take \\[r^2\\] or $5, `$$` and list\\[0\\].', /^Of r take or \$5, \$\$ and list\[0\]\.$/],
  ['It costs $$.\n\nThat one is $$ too.', /^It costs \$\$\.\s+That one is \$\$ too\.$/],
  ['***', /^$/],
])('%j is spoken as %s', (markdown, spoken) => expect(spokenFormOf(markdown)).toMatch(spoken));

const sentence = 'A sentence that goes on for a while, as some do. ';

test.each([
  ['short', 'Hello. How are you?', 1, false],
  ['several pieces', sentence.repeat(20), 3, false],
  ['one endless word', 'x'.repeat(2000), 4, false],
  ['more than is read', sentence.repeat(200), 5, true],
])('%s: pieces follow each other and leave no word out', (_name, text, count, isTruncated) => {
  const plan = splitReadAloudSegments(text);
  expect([plan.segments.length, plan.isTruncated]).toEqual([count, isTruncated]);
  let end = 0;
  for (const segment of plan.segments) {
    expect(text.slice(end, segment.start).trim()).toBe('');
    expect(segment.end - segment.start).toBeLessThanOrEqual(1500);
    end = segment.end;
  }
  if (!isTruncated) expect(text.slice(end).trim()).toBe('');
});

test('a word is found by its time and a time by its word, measured or not', () => {
  const { segments } = splitReadAloudSegments(sentence.repeat(20));
  const [first, second] = segments;
  if (!first || !second) throw new Error('There are several pieces.');
  const length = first.end - first.start;
  const charTimesMs = Array.from({ length }, (_, at) => ({ startMs: at * 50, endMs: at * 50 + 50 }));
  const timed: SpokenSegment[] = [
    { ...first, charTimesMs, durationMs: length * 50 + 400 },
    ...segments.slice(1),
  ];
  for (const offset of [0, 7, second.start, second.start + 31])
    expect(charOffsetAtPosition(timed, positionAtCharOffset(timed, offset))).toBe(offset);
  expect(charOffsetAtPosition(timed, totalDurationMs(timed) + 9999)).toBe(segments.at(-1)?.end);
});

class SilentAudio extends EventTarget {
  src = '';
  currentTime = 0;
  duration = 3;
  ended = false;
  playbackRate = 1;
  defaultPlaybackRate = 1;
  play = vi.fn(async () => {});
  pause = vi.fn();
  removeAttribute() {
    this.src = '';
  }
  finish() {
    this.ended = true;
    this.dispatchEvent(new Event('ended'));
    this.ended = false;
  }
}

function openPlayer() {
  const asked: { text: string; answer(speech?: SynthesizedSpeech): void; fail(): void }[] = [];
  const audio = new SilentAudio();
  const snapshots = createCell<Playback | null>(null);
  const warmup = createCell<WarmupStates>(new Map());
  const floor = createVoiceFloor();
  const reports: unknown[] = [];
  const player = createVoiceMemoPlayer({
    desktop: {
      synthesizeSpeech: ({ text }) =>
        new Promise((resolve, reject) =>
          asked.push({
            text,
            answer: () => resolve({ audioBase64: 'AAAA', mimeType: 'audio/wav' }),
            fail: () => reject(new Error('unavailable')),
          }),
        ),
    },
    clock: realClock,
    floor,
    rate: createCell(1),
    telemetry: createMemoTelemetry({
      reports: { reportClientFailure: (report) => reports.push(report) },
      clock: realClock,
      readAccountSlot: () => 'ada',
    }),
    snapshots,
    warmup,
    createAudio: () => audio as unknown as HTMLAudioElement,
  });
  const status = () => snapshots.get()?.status;
  return { player, asked, audio, floor, status, reports };
}

const requestFor = (entryId: string, text: string): ReadAloudRequest => ({
  agentId: 'bot',
  sessionId: '',
  entryId,
  text,
  voiceId: null,
  voiceSpeed: 1,
});
const settle = () => new Promise((resolve) => setTimeout(resolve));

test('pieces play in turn, and the next one is prepared meanwhile', async () => {
  const { player, asked, audio, status, floor } = openPlayer();
  player.toggle(requestFor('a', `${sentence.repeat(4)}Then it goes on. ${sentence.repeat(4)}`));
  expect([status(), floor.snapshots.get()]).toEqual(['preparing', 'reading-aloud']);
  asked[0]?.answer();
  await settle();
  expect([status(), asked.length]).toEqual(['playing', 2]);
  audio.finish();
  expect(status()).toBe('preparing');
  asked[1]?.answer();
  await settle();
  expect(status()).toBe('playing');
  audio.finish();
  expect([status(), floor.snapshots.get()]).toEqual(['idle', null]);
});

test('only the last message that was asked for is heard, and a call silences it', async () => {
  const { player, asked, audio, status, floor } = openPlayer();
  player.toggle(requestFor('a', 'First.'));
  player.toggle(requestFor('b', 'Second.'));
  asked[0]?.answer();
  await settle();
  expect([status(), audio.play.mock.calls.length]).toEqual(['preparing', 0]);
  asked[1]?.answer();
  await settle();
  expect([status(), audio.play.mock.calls.length]).toEqual(['playing', 1]);
  floor.take('call', () => {});
  expect(status()).toBe('idle');
  player.toggle(requestFor('b', 'Second.'));
  expect(status()).toBe('idle');
});

test('speech that couldn’t be prepared ahead is reported, but shows no error', async () => {
  const { player, asked, status, reports } = openPlayer();
  player.warm(requestFor('a', 'First.'));
  player.warm(requestFor('b', 'Second.'));
  asked[0]?.fail();
  asked[1]?.answer();
  await settle();
  expect([...player.warmup.get().values()]).toEqual(['failed', 'ready']);
  expect(JSON.stringify(reports)).toContain('prefetch');
  expect([reports.length, status()]).toEqual([1, undefined]);
});

test('a message that couldn’t be read aloud is requested again at the next press', async () => {
  const { player, asked, status, reports } = openPlayer();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  player.toggle(requestFor('a', 'First.'));
  asked[0]?.fail();
  await settle();
  expect(status()).toBe('failed');
  expect([...player.warmup.get().values()]).toEqual(['failed']);
  expect(JSON.stringify(reports)).not.toContain('First');
  player.toggle(requestFor('a', 'First.'));
  asked[1]?.answer();
  await settle();
  expect(status()).toBe('playing');
  expect([...player.warmup.get().values()]).toEqual(['ready']);
});
