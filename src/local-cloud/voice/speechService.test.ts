import { afterAll, beforeAll, expect, test } from 'vitest';
import { WebSocket } from 'ws';
import {
  CALL_AUDIO,
  type ClientFrame,
  decodeSamples,
  encodeSamples,
  lineCloseCodes,
  lineProtocols,
  readServiceEvent,
  type ServiceEvent,
} from '../../foundation/voice-call/realtimeWire.ts';
import { VoiceCallThinkingNotes } from '../../foundation/voice-call/thinkingNotes.ts';
import { topicEntry } from '../../foundation/voice-call/topicEntry.ts';
import { VoiceCallsMethods } from '../../proto/duzaziru/v1/voice_calls_pb.js';
import { speechLike } from '../speech/speechLike.ts';
import { type LocalCloud, startLocalCloud } from '../startLocalCloud.ts';
import { openTestApp, type TestApp } from '../testing/testApp.ts';

let cloud: LocalCloud;
let app: TestApp;
beforeAll(async () => {
  cloud = await startLocalCloud();
  app = await openTestApp(cloud);
});
afterAll(() => cloud.stop());

const FRAME = CALL_AUDIO.rate / 10;
const VOICE = speechLike('Hello you', { sampleRate: CALL_AUDIO.rate }).samples;

type EventOf<Type> = Extract<ServiceEvent, { type: Type }>;

/** Opens a line as a page does. */
async function dial(conversationId = '') {
  const { clientSecret, websocketUrl } = await app
    .client('OrvoBotService', VoiceCallsMethods)
    .mintTambVoiceCallSecret({});
  const socket = new WebSocket(
    `${websocketUrl}?conversation_id=${conversationId}`,
    lineProtocols(clientSecret),
  );
  const seen: ServiceEvent[] = [];
  let changed = Promise.withResolvers<void>();
  const closed = new Promise<number>((resolve) => socket.on('close', resolve));
  socket.on('message', (message) => {
    const event = readServiceEvent((message as Buffer).toString());
    if (event) seen.push(event);
    changed.resolve();
    changed = Promise.withResolvers();
  });
  const send = (frame: ClientFrame) => socket.send(JSON.stringify(frame));
  const until = async <Type extends ServiceEvent['type']>(type: Type, from = 0): Promise<EventOf<Type>> => {
    for (;;) {
      const found = seen.slice(from).find((event): event is EventOf<Type> => event.type === type);
      if (found) return found;
      await changed.promise;
    }
  };
  const line = {
    seen,
    closed,
    send,
    until,
    speak() {
      for (let start = 0; start < VOICE.length; start += FRAME)
        send({ type: 'input_audio.append', audio: encodeSamples(VOICE.slice(start, start + FRAME)) });
    },
    pause: () => send({ type: 'input_audio.append', audio: encodeSamples(new Int16Array(FRAME * 9)) }),
    /** Says something, and waits until it was answered. */
    async ask() {
      const from = seen.length;
      line.speak();
      line.pause();
      await until('response.done', from);
      return seen.slice(from);
    },
    hangUp: () => socket.close(lineCloseCodes.final),
  };
  const { conversation_id } = await until('conversation.created');
  const format = CALL_AUDIO;
  send({
    type: 'session.update',
    session: {
      resumption: { enabled: true },
      instructions: 'Your name: Juniper',
      turn_detection: { type: 'server_vad' },
      audio: { input: { format, transcription: { model: 'any' } }, output: { format, speed: 2 } },
      tools: [],
    },
  });
  await until('session.updated');
  return { ...line, conversationId: conversation_id };
}

const textIn = (events: readonly ServiceEvent[]) =>
  events.findLast((event) => event.type === 'response.transcript')?.text;

test('a caller is greeted and understood as scripted, and gets sound and tool calls back', async () => {
  await cloud.control.scriptCaller({ lines: ['good morning', 'task buy tea'] });
  const line = await dial();
  line.send({ type: 'response.create' });
  await line.until('response.done');
  expect(textIn(line.seen)).toBe('Hello, Juniper speaking.');
  const { audio } = await line.until('response.audio');
  expect(decodeSamples(audio)).toHaveLength(FRAME);

  const answered = await line.ask();
  expect(answered).toContainEqual(
    expect.objectContaining({ type: 'input_audio.transcript', text: 'good morning' }),
  );
  expect(textIn(answered)).toBe('You said: good morning');
  expect(await line.ask()).toContainEqual(
    expect.objectContaining({ name: 'send_task', arguments: '{"request":"buy tea"}' }),
  );

  // The script has run out, so the service can't tell what was said.
  const unheard = await line.ask();
  expect(unheard.map(({ type }) => type)).not.toContain('input_audio.transcript');
  expect(textIn(unheard)).toContain('can’t understand speech');
  line.hangUp();
});

test('speaking interrupts an answer', async () => {
  await cloud.control.scriptCaller({ lines: ['story', 'stop'] });
  const line = await dial();
  line.speak();
  line.pause();
  await line.until('response.audio');
  const from = line.seen.length;
  line.speak();
  expect(await line.until('response.done', from)).toMatchObject({ status: 'interrupted' });
  const rest = line.seen.slice(from);
  const interruptedAt = rest.findIndex(({ type }) => type === 'input_audio.speech_started');
  expect(rest.slice(interruptedAt).map(({ type }) => type)).not.toContain('response.audio');
  line.hangUp();
});

test('a line that was cut off can be resumed, and then reports the news that came meanwhile', async () => {
  await cloud.control.scriptCaller({ lines: ['hello'] });
  const line = await dial();
  await line.ask();
  expect(await cloud.control.disturbCalls({ kind: 'cut' })).toBe(1);
  expect(await line.closed).toBe(1006);

  const next = await dial(line.conversationId);
  expect(next.conversationId).toBe(line.conversationId);
  next.send(topicEntry('work_landed', 'seeded-nudge-1', ['The tea is here.'], 0));
  expect(await next.until('response.created')).toMatchObject({ by: 'orchestrator' });
  await next.until('response.done');
  expect(textIn(next.seen)).toBe('The tea is here.');
  await cloud.control.disturbCalls({ kind: 'refused' });
  expect(await next.closed).toBe(lineCloseCodes.refused);
});

test('a thinking note can be removed once', async () => {
  const line = await dial();
  line.send(VoiceCallThinkingNotes.frame(1, 'Reading the timetable', 0));
  const removal = VoiceCallThinkingNotes.deleteFrame('thinking-note-1');
  line.send(removal);
  line.send(removal);
  const { message, event_id } = await line.until('error');
  expect(VoiceCallThinkingNotes.deleteFoundNothing(message)).toBe(true);
  expect(event_id).toBe('thinking-note-delete-1');
  expect(line.seen.filter(({ type }) => type === 'error')).toHaveLength(1);
  line.hangUp();
});

test('a line with a wrong secret is refused', async () => {
  const { websocketUrl } = await app.client('OrvoBotService', VoiceCallsMethods).mintTambVoiceCallSecret({});
  const socket = new WebSocket(websocketUrl, lineProtocols('guessed'));
  const refusal = await new Promise<Error>((resolve) => socket.on('error', resolve));
  expect(refusal.message).toContain('401');
});
