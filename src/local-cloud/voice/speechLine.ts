import { randomUUID } from 'node:crypto';
import type { WebSocket } from 'ws';
import type { Clock, Handle } from '../../foundation/clock.ts';
import {
  AUDIO_FRAME_MS,
  CALL_AUDIO,
  type ClientFrame,
  decodeSamples,
  encodeSamples,
  PING_EVERY_MS,
  readClientFrame,
  type ServiceEvent,
} from '../../foundation/voice-call/realtimeWire.ts';
import { createLoudnessHearer } from '../speech/loudnessHearer.ts';
import { speakAloud } from '../speech/speakingVoice.ts';
import type { ModelTurn, ScriptedModel } from './scriptedModel.ts';

type By = Extract<ServiceEvent, { type: 'response.created' }>['by'];
type SessionSettings = Extract<ClientFrame, { type: 'session.update' }>['session'];

/** What outlives a line: the next one may go on with it. */
export interface SpeechConversation {
  id: string;
  model: ScriptedModel;
  /** The ids that the page has given to items of the conversation. */
  itemIds: Set<string>;
  settings: SessionSettings | null;
}

interface Answer {
  id: string;
  isInterrupted: boolean;
  /** Silences it at once. */
  wake(): void;
}

/** How far ahead of its time sound is sent, so that a hiccup on the way isn't heard. */
const AHEAD_FRAMES = 4;

/** One connection of a call. Its caller is heard by loudness alone; `nextWords` says what they have said. */
export function openSpeechLine(deps: {
  socket: WebSocket;
  conversation: SpeechConversation;
  nextWords(): string | null;
  clock: Clock;
}) {
  const { socket, conversation, clock } = deps;
  const { model, itemIds } = conversation;
  const asked: { by: By; turn(): ModelTurn | null }[] = [];
  let answer: Answer | null = null;
  let speechItemId: string | null = null;
  let isSilent = false;
  let ping: Handle;

  const send = (event: ServiceEvent) => {
    if (!isSilent && socket.readyState === socket.OPEN) socket.send(JSON.stringify(event));
  };
  const keepAlive = () => {
    send({ type: 'ping' });
    ping = clock.schedule(PING_EVERY_MS, keepAlive);
  };

  const speak = async (text: string, of: Answer) => {
    const itemId = `item-${randomUUID()}`;
    const { voice, audio } = conversation.settings ?? {};
    const { samples } = await speakAloud(text, {
      sampleRate: CALL_AUDIO.rate,
      speed: audio?.output.speed,
      voiceId: voice,
      language: audio?.input.transcription.language_hint,
    });
    const frameLength = (CALL_AUDIO.rate * AUDIO_FRAME_MS) / 1000;
    const frames = Math.ceil(samples.length / frameLength);
    const startedAt = clock.monotonicNow();
    for (let frame = 0; frame < frames && !of.isInterrupted; frame++) {
      const words = Math.ceil(((frame + 1) / frames) * text.length);
      const said = text.slice(0, text.indexOf(' ', words) < 0 ? undefined : text.indexOf(' ', words));
      send({ type: 'response.transcript', item_id: itemId, text: said });
      const start = frame * frameLength;
      const audioOfFrame = encodeSamples(samples.slice(start, start + frameLength));
      send({ type: 'response.audio', item_id: itemId, audio: audioOfFrame });
      const dueAt = startedAt + (frame + 1 - AHEAD_FRAMES) * AUDIO_FRAME_MS;
      const waitMs = dueAt - clock.monotonicNow();
      if (waitMs > 0)
        await new Promise<void>((resolve) => {
          of.wake = resolve;
          clock.schedule(waitMs, resolve);
        });
    }
  };

  /** One answer at a time, and none while the caller speaks. */
  const answerNext = async (): Promise<void> => {
    // What is left to say is for the next line.
    if (isSilent || socket.readyState !== socket.OPEN) return;
    if (answer || speechItemId !== null || !conversation.settings) return;
    const next = asked.shift() ?? { by: 'orchestrator' as const, turn: model.ownTurn };
    const turn = next.turn();
    if (!turn) return;
    const current: Answer = { id: `response-${randomUUID()}`, isInterrupted: false, wake() {} };
    answer = current;
    send({ type: 'response.created', response_id: current.id, by: next.by });
    if (turn.say !== '') await speak(turn.say, current);
    if (turn.call && !current.isInterrupted) {
      const { name, arguments: args } = turn.call;
      send({
        type: 'response.tool_call',
        call_id: `tool-${randomUUID()}`,
        name,
        arguments: JSON.stringify(args),
      });
    }
    const status = current.isInterrupted ? 'interrupted' : 'completed';
    answer = null;
    send({ type: 'response.done', response_id: current.id, status });
    await answerNext();
  };
  const answerSoon = () =>
    void answerNext().catch((error: unknown) => console.error('A spoken answer broke:', error));

  const hearer = createLoudnessHearer({
    sampleRate: CALL_AUDIO.rate,
    started() {
      speechItemId = `item-${randomUUID()}`;
      if (answer) {
        answer.isInterrupted = true;
        answer.wake();
      }
      send({ type: 'input_audio.speech_started', item_id: speechItemId });
    },
    stopped() {
      const itemId = speechItemId ?? '';
      speechItemId = null;
      send({ type: 'input_audio.speech_stopped', item_id: itemId });
      const words = deps.nextWords();
      if (words !== null) send({ type: 'input_audio.transcript', item_id: itemId, text: words });
      asked.push({ by: 'server', turn: () => model.hear(words) });
      answerSoon();
    },
  });

  const refuse = (code: string, message: string, eventId: string | null = null) =>
    send({ type: 'error', code, message, event_id: eventId });

  const take = (frame: ClientFrame) => {
    switch (frame.type) {
      case 'session.update':
        conversation.settings = frame.session;
        send({ type: 'session.updated' });
        return answerSoon();
      case 'input_audio.append':
        return hearer.hear(decodeSamples(frame.audio));
      case 'response.create':
        asked.push({ by: 'client', turn: () => model.askedTurn(frame.instructions) });
        return answerSoon();
      case 'conversation.item.create':
        if (frame.item.type === 'function_call_output' && frame.item.id) itemIds.add(frame.item.id);
        model.take(frame.item);
        return answerSoon();
      case 'conversation.item.delete':
        if (itemIds.delete(frame.item_id)) return;
        return refuse('item_not_found', `item not found: ${frame.item_id}`, frame.event_id);
      // There is nothing to cut: the model here forgets what it has said.
      case 'conversation.item.truncate':
    }
  };

  socket.on('error', () => {});
  socket.on('close', () => {
    ping.dispose();
    if (answer) {
      answer.isInterrupted = true;
      answer.wake();
    }
  });
  socket.on('message', (message, isBinary) => {
    const frame = !isBinary && message instanceof Buffer ? readClientFrame(message.toString()) : null;
    if (!frame) return refuse('invalid_event', 'This service doesn’t know that event.');
    try {
      take(frame);
    } catch {
      refuse('invalid_value', `${frame.type} has invalid values.`);
    }
  });
  send({ type: 'conversation.created', conversation_id: conversation.id });
  keepAlive();

  return {
    /** Leaves the connection open, and says nothing more. */
    fallSilent() {
      isSilent = true;
    },
  };
}
