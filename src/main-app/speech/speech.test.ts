import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { HostEvents } from '../../contracts/host/mainEdgeEvents.ts';
import type { Page } from '../../desktop-runtime/contract/pages.ts';
import { realClock } from '../../foundation/clock.ts';
import { DeadlineExceededError } from '../../foundation/timing/deadline.ts';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import { backendRefusal } from '../../local-cloud/serving/faults.ts';
import { speechLike } from '../../local-cloud/speech/speechLike.ts';
import { type BackendBench, openBackendBench } from '../accounts/backend/testing/backendBench.ts';
import { createDictationSessions } from './dictationSessions.ts';
import { createSpeechSynthesisClient } from './speechSynthesisClient.ts';
import { createTranscriptionClient } from './transcriptionClient.ts';

let bench: BackendBench;
beforeEach(async () => {
  bench = await openBackendBench();
  await bench.signIn('ada@example.test');
  await bench.cloud.control.setHabits({ speech: { dictated: 'Bring the dog' } });
});
afterEach(() => bench.close());

const page = {} as Page;
const { samples } = speechLike('somebody says a few words', { sampleRate: 16_000 });
const speech = new Uint8Array(samples.buffer);

function openSessions() {
  const events: HostEvents['dictation-text'][] = [];
  const leaving: (() => void)[] = [];
  const { openDictation } = createTranscriptionClient({ access: bench.access, clock: realClock });
  const sessions = createDictationSessions({
    openStream: openDictation,
    emitText: (event) => events.push(event),
    whenPageLeaves(_page, onLeft) {
      leaving.push(onLeft);
      return () => {};
    },
  });
  return { sessions, events, leave: () => leaving.forEach((tell) => tell()) };
}

test('text grows while somebody speaks, and is whole at the end', async () => {
  const { sessions, events } = openSessions();
  const sessionId = sessions.start(page, 'en');
  for (let at = 0; at < speech.length; at += 4096) sessions.pushAudio(sessionId, speech.slice(at, at + 4096));
  await vi.waitFor(() => expect(events).toContainEqual({ sessionId, text: 'Bring the' }));
  const stopped = sessions.stop(sessionId);
  // A restart would lose the last words.
  expect(sessions.isLive()).toBe(true);
  expect(await stopped).toEqual({ text: 'Bring the dog' });
  // Should the line die, the last text is all that is left.
  expect(events).not.toContainEqual({ sessionId, text: '' });
  expect(sessions.isLive()).toBe(false);
  await expect(sessions.stop(sessionId)).rejects.toThrow();
});

test('a second dictation ends the first, and a page that leaves ends its own', async () => {
  const { sessions, events, leave } = openSessions();
  const [first, second] = [sessions.start(page), sessions.start(page)];
  expect(events).toEqual([{ sessionId: first, isEnded: true }]);
  expect(await sessions.stop(first)).toEqual({ text: '' });
  leave();
  expect(events.at(-1)).toEqual({ sessionId: second, isEnded: true });
  sessions.pushAudio(second, speech);
  await expect(sessions.stop(second)).rejects.toThrow();
});

test('a service that refuses ends the dictation, and stopping it says why', async () => {
  await bench.cloud.control.setFault({ call: 'StreamStt', does: backendRefusal('unavailable') });
  const { sessions, events } = openSessions();
  const sessionId = sessions.start(page);
  await vi.waitFor(() => expect(events).toEqual([{ sessionId, isEnded: true }]));
  await expect(sessions.stop(sessionId)).rejects.toThrow();
});

test('a dictation whose connection has died fails instead of ending normally', async () => {
  await bench.cloud.control.setFault({ call: 'StreamStt', does: { kind: 'hold-reply' } });
  const clock = createManualClock();
  const { openDictation } = createTranscriptionClient({ access: bench.access, clock });
  const stream = openDictation({ onText() {}, onEnded() {} });
  stream.pushAudio(speech);
  const stopped = stream.stop();
  stopped.catch(() => {});
  await clock.advance(15_000);
  await expect(stopped).rejects.toThrow(DeadlineExceededError);
});

test('words that come after the dictation was stopped reach the page at once, in case the connection dies', async () => {
  const events: HostEvents['dictation-text'][] = [];
  const lastWords = Promise.withResolvers<string>();
  let hear = (_text: string) => {};
  const sessions = createDictationSessions({
    openStream({ onText }) {
      hear = onText;
      return { pushAudio() {}, stop: () => lastWords.promise, cancel() {} };
    },
    emitText: (event) => events.push(event),
    whenPageLeaves: () => () => {},
  });
  const sessionId = sessions.start(page);
  const stopped = sessions.stop(sessionId);
  hear('Bring the dog');
  lastWords.reject(new Error('The line is dead.'));
  await expect(stopped).rejects.toThrow('dead');
  expect(events).toEqual([{ sessionId, text: 'Bring the dog' }]);
});

test('a recorded clip is transcribed as a whole, and one without sound isn’t sent', async () => {
  const { transcribe } = createTranscriptionClient({ access: bench.access, clock: realClock });
  const clip = { audio: speech, mimeType: 'audio/webm;codecs=opus', language: 'auto' };
  expect(await transcribe(clip)).toEqual({ text: 'Bring the dog', transcriptionTimeMs: 1 });
  await expect(transcribe({ ...clip, audio: new Uint8Array() })).rejects.toThrow('no sound');
});

test('a text is spoken, with a time for each of its characters', async () => {
  const { synthesize } = createSpeechSynthesisClient({ access: bench.access, clock: realClock });
  const spoken = await synthesize({ text: ' Good morning. ' });
  expect(Buffer.from(spoken.audioBase64, 'base64').subarray(0, 4).toString()).toBe('RIFF');
  expect(spoken.charTimesMs).toHaveLength('Good morning.'.length);
  await expect(synthesize({ text: 'a'.repeat(1501) })).rejects.toThrow('1500');
});
