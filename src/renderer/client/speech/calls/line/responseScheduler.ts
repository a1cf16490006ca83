import type { Clock, Handle } from '../../../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../../../foundation/timing/delay.ts';

/** A request to the model to speak of a tool's result or of news. */
export interface SpeechAsk {
  deliversNudgeId: string | null;
  instructions: string | null;
  isAResult: boolean;
}

interface SchedulerDeps {
  clock: Clock;
  speakerIsBusy(): boolean;
  socketIsWritable(): boolean;
  /** Asks the service for an answer. */
  create(instructions: string | undefined): void;
  onAskSettled(ask: SpeechAsk): void;
}

/** The service answers the caller by itself within this time, unless it took the sound for noise. */
const SERVER_ANSWERS_WITHIN_MS = 1_500;

/**
 * Asks for one answer at a time, and only while nobody speaks. Asks that wait go out together, results first. If an
 * answer is interrupted before any of it was heard, it is asked for again.
 */
export class ResponseScheduler {
  readonly #deps: SchedulerDeps;
  readonly #serverAnswer: ReturnType<typeof createDelayPolicy>;
  #waiting: SpeechAsk[] = [];
  /** Asked for, and not yet answered to the end. */
  #asked: SpeechAsk[] = [];
  #response: { isAsked: boolean; wasHeard: boolean } | null = null;
  #callerIsSpeaking = false;
  #awaitsServer: Handle | null = null;
  #isClosed = false;
  #quiet = Promise.withResolvers<void>();

  constructor(deps: SchedulerDeps) {
    this.#deps = deps;
    this.#serverAnswer = createDelayPolicy({
      name: 'voice-call-answer',
      delayMs: SERVER_ANSWERS_WITHIN_MS,
      clock: deps.clock,
    });
  }

  ask(ask: SpeechAsk): void {
    this.#waiting.push(ask);
    // What is asked for at the same time goes out together.
    queueMicrotask(() => this.advance());
  }

  /** To be called whenever the line may have fallen quiet. */
  advance(): void {
    const { speakerIsBusy, socketIsWritable } = this.#deps;
    if (this.#isClosed) return;
    const isQuiet = !this.#response && !this.#callerIsSpeaking && !this.#awaitsServer && !speakerIsBusy();
    if (!isQuiet || this.#asked.length > 0 || !socketIsWritable()) return;
    if (this.#waiting.length === 0) {
      this.#quiet.resolve();
      this.#quiet = Promise.withResolvers();
      return;
    }
    this.#asked = this.#waiting.toSorted((one, other) => Number(other.isAResult) - Number(one.isAResult));
    this.#waiting = [];
    const instructions = new Set(this.#asked.flatMap((ask) => ask.instructions ?? []));
    this.#deps.create([...instructions].join('\n') || undefined);
  }

  callerStarted(): void {
    this.#callerIsSpeaking = true;
    this.#endServerWait();
  }

  callerStopped(): void {
    this.#callerIsSpeaking = false;
    this.#endServerWait();
    this.#awaitsServer = this.#serverAnswer.arm(() => {
      this.#awaitsServer = null;
      this.advance();
    });
  }

  responseStarted(by: 'client' | 'server' | 'orchestrator'): void {
    if (by === 'server') this.#endServerWait();
    this.#response = { isAsked: by === 'client', wasHeard: false };
  }

  responseSpoke(): void {
    if (this.#response) this.#response.wasHeard = true;
  }

  responseEnded(status: 'completed' | 'interrupted' | 'failed'): void {
    const response = this.#response;
    this.#response = null;
    if (response?.isAsked) {
      const asked = this.#asked;
      this.#asked = [];
      if (response.wasHeard || status === 'completed') for (const ask of asked) this.#deps.onAskSettled(ask);
      // An answer that failed would fail again at once, without end.
      else if (status === 'interrupted') this.#waiting.unshift(...asked);
    }
    this.advance();
  }

  /** Resolves once everything has been said, or when the line closes. */
  whenQuiet(): Promise<void> {
    const { promise } = this.#quiet;
    this.advance();
    return promise;
  }

  close(): void {
    this.#isClosed = true;
    this.#endServerWait();
    this.#quiet.resolve();
  }

  #endServerWait(): void {
    this.#awaitsServer?.dispose();
    this.#awaitsServer = null;
  }
}
