import type { Clock } from '../../../../foundation/clock.ts';
import type { ForwardedTurn } from '../../../../foundation/voice-call/forwardBatcher.ts';
import {
  type NudgeWire,
  type Seed,
  VoiceCallItemSeeding,
} from '../../../../foundation/voice-call/itemSeeding.ts';
import { VOICE_CALL_USER_MESSAGE_TOPIC } from '../../../../foundation/voice-call/callTools.ts';
import { topicEntry } from '../../../../foundation/voice-call/topicEntry.ts';
import type { Delivery, VoiceLine } from './line/voiceLine.ts';
import type { SpeechAsk } from './line/responseScheduler.ts';

/** Whether the model is to speak of a tool's result. */
export type ToolTurn =
  { kind: 'silent' } | { kind: 'spoken'; deliversNudgeId: string | null; instructions: string | null };

/** A sign of life that comes this long after something was sent says that it has arrived. */
const ARRIVES_WITHIN_MS = 1_000;

/** What became of the news of a task, or of a text from the chat. */
type NoteDelivery = (carries: 'outcome' | 'text', settlement: 'delivered' | 'abandoned') => void;

interface Held extends Delivery {
  /** Null for what the call itself needs, and once the delivery has been reported. */
  carries: Parameters<NoteDelivery>[0] | null;
  /** The tool call whose result it is. */
  toolCallId: string | null;
  sentAtMs: number | null;
  hasArrived: boolean;
}

/**
 * All that the model of a call has to get, whatever line there is. A line may be dead long before that is noticed, so
 * each delivery is kept until the service has been heard from again, and until the model has spoken of it if it is to.
 * What is left then goes out on the next line.
 */
export class CallOutbox {
  readonly #clock: Clock;
  readonly #wire: NudgeWire;
  readonly #noteDelivery: NoteDelivery;
  #line: VoiceLine | null = null;
  #held: Held[] = [];
  #forgottenToolCalls: ReadonlySet<string> = new Set();

  constructor(clock: Clock, wire: NudgeWire, noteDelivery: NoteDelivery = () => {}) {
    this.#clock = clock;
    this.#wire = wire;
    this.#noteDelivery = noteDelivery;
  }

  sendToolResult(callId: string, output: unknown, turn: ToolTurn): void {
    if (this.#forgottenToolCalls.has(callId)) return;
    const { deliversNudgeId = null, instructions = null } = turn.kind === 'spoken' ? turn : {};
    const result: Delivery = {
      frames: [
        { type: 'conversation.item.create', item: { type: 'function_call_output', call_id: callId, output } },
      ],
      ask: turn.kind === 'spoken' ? { deliversNudgeId, instructions, isAResult: false } : null,
    };
    this.#hold(result, { toolCallId: callId });
  }

  /** News of the Bot's work. */
  tell(nudgeId: string, seed: Seed): void {
    const isAsked = VoiceCallItemSeeding.delivery(seed, this.#wire) === 'asked';
    const news: Delivery = {
      frames: VoiceCallItemSeeding.frames(seed, this.#wire),
      ask: isAsked ? { deliversNudgeId: nudgeId, instructions: null, isAResult: true } : null,
    };
    this.#hold(news, { carries: 'outcome' });
  }

  /** What the caller has written in the chat. */
  forwardWrittenTurn({ entryId, text, atMs }: ForwardedTurn): void {
    const entry = topicEntry(VOICE_CALL_USER_MESSAGE_TOPIC, entryId, [text], atMs);
    this.#hold({ frames: [entry], ask: null }, { carries: 'text' });
  }

  deliver(delivery: Delivery): void {
    this.#hold(delivery);
  }

  /**
   * The next line has another conversation. Its model has called no tool yet, has nothing to go on with, and needs anew
   * whatever the last one had got and not yet spoken of.
   */
  beginAnew(toolCallIds: readonly string[]): void {
    this.#forgottenToolCalls = new Set(toolCallIds);
    this.#held = this.#held.filter(({ toolCallId, frames }) => toolCallId === null && frames.length > 0);
    for (const held of this.#held) held.hasArrived = false;
  }

  /** A line that can be used. */
  attach(line: VoiceLine): void {
    this.#line = line;
    for (const held of this.#held) this.#send(held);
    line.openTheConversation({ landed: this.#held.some(({ ask }) => ask?.isAResult) });
  }

  detach(): void {
    this.#line = null;
    // The next line's signs of life say nothing of what went out on this one.
    for (const held of this.#held) held.sentAtMs = null;
  }

  noteSignOfLife(): void {
    const now = this.#clock.monotonicNow();
    for (const held of this.#held) {
      held.hasArrived ||= held.sentAtMs !== null && now - held.sentAtMs > ARRIVES_WITHIN_MS;
      if (held.hasArrived) this.#settle(held, 'delivered');
    }
    this.#held = this.#held.filter(({ hasArrived, ask }) => !hasArrived || ask !== null);
  }

  noteSpoken(ask: SpeechAsk): void {
    for (const held of this.#held) if (held.ask === ask) this.#settle(held, 'delivered');
    this.#held = this.#held.filter((held) => held.ask !== ask);
  }

  /** The call is over: nobody will hear of what hasn't arrived. */
  close(): void {
    for (const held of this.#held) this.#settle(held, 'abandoned');
  }

  #settle(held: Held, settlement: Parameters<NoteDelivery>[1]): void {
    if (held.carries) this.#noteDelivery(held.carries, settlement);
    held.carries = null;
  }

  #hold(
    delivery: Delivery,
    { toolCallId = null, carries = null }: Partial<Pick<Held, 'toolCallId' | 'carries'>> = {},
  ): void {
    const held: Held = { ...delivery, toolCallId, carries, sentAtMs: null, hasArrived: false };
    this.#held.push(held);
    this.#send(held);
  }

  #send(held: Held): void {
    if (!this.#line?.isWritable) return;
    this.#line.deliver(held.hasArrived ? { frames: [], ask: held.ask } : held);
    held.sentAtMs = this.#clock.monotonicNow();
  }
}
