import type { Clock, Handle } from '../../../../../foundation/clock.ts';
import { errorMessage } from '../../../../../foundation/errors/errorText.ts';
import { ClientError } from '../../../../../foundation/resources/clientFailure.ts';
import { createDelayPolicy } from '../../../../../foundation/timing/delay.ts';
import {
  createIdleWatchdogPolicy,
  type IdleWatchdog,
} from '../../../../../foundation/timing/idleWatchdog.ts';
import { splitHeardTranscript } from '../../../../../foundation/voice-call/heardTranscript.ts';
import {
  CALL_AUDIO,
  type ClientFrame,
  decodeSamples,
  encodeSamples,
  isDialableLine,
  lineCloseCodes,
  lineProtocols,
  LONGEST_SILENCE_MS,
  readServiceEvent,
  type ServiceEvent,
  TRANSCRIPTION_MODEL,
} from '../../../../../foundation/voice-call/realtimeWire.ts';
import type {
  VoiceCallCredential,
  VoiceCallSessionPlan,
} from '../../../../../foundation/voice-call/sessionPlan.ts';
import { SilenceTimer } from '../../../../../foundation/voice-call/silenceTimer.ts';
import { VoiceCallThinkingNotes } from '../../../../../foundation/voice-call/thinkingNotes.ts';
import { deviceProblemOf } from '../../../../platform/audio/deviceProblem.ts';
import { failureCodes } from '../../../transport/failureCodes.ts';
import type { CallFailure, CloseRecord } from '../callFailure.ts';
import type { CallEvent } from '../callPhases.ts';
import type { ConnectStep } from '../connectTelemetry.ts';
import { type Microphone, openMicrophone } from './microphone.ts';
import { playTone } from './playTone.ts';
import { ResponseScheduler, type SpeechAsk } from './responseScheduler.ts';
import { type CutAnswer, openSpeaker, type Speaker } from './speaker.ts';

export interface CallVoice {
  /** Null for the service's own. */
  voiceId: string | null;
  voiceSpeed: number;
  /** "auto", or a language's id. */
  voiceLanguage: string;
}

export interface CallDevices {
  /** Null while there is none. */
  microphone: MediaStream | null;
  speaker: MediaStream;
}

export interface ToolCall {
  callId: string;
  name: string;
  argumentsJson: string;
}

/** What the model has to get. */
export interface Delivery {
  frames: readonly ClientFrame[];
  /** Set if the model is to speak of it. */
  ask: SpeechAsk | null;
}

export interface LineHandlers {
  /** The line can be used, in both directions. */
  onLive(): void;
  onReached(step: ConnectStep): void;
  onCallEvent(event: CallEvent): void;
  /** All of the turn's text so far. */
  onTranscriptTurn(speaker: 'user' | 'assistant', text: string, itemId: string | null): void;
  onToolCall(call: ToolCall): void;
  onConversationCreated(conversationId: string): void;
  onAskSettled(ask: SpeechAsk): void;
  onAudioReceived(): void;
  /** The service has sent something. */
  onSignOfLife(): void;
  /** Called once, as the last event of the line. */
  onClosed(record: CloseRecord): void;
}

export interface LineArguments {
  credential: VoiceCallCredential;
  voice: CallVoice;
  plan: Pick<VoiceCallSessionPlan, 'instructions' | 'tools' | 'greeting'>;
  /** The Bot doesn't wait for the caller's first word. */
  isAgentFirst: boolean;
  /** The conversation to go on with. */
  reconnect: { conversationId: string | null } | null;
  dropWhenPingsStop: boolean;
  inputDeviceId: string | null;
  isMuted: boolean;
  clock: Clock;
  onAudioOpen(devices: CallDevices): void;
  handlers: LineHandlers;
}

const PROMPT_WAITS_MS = 60_000;
const AGENT_FIRST_GRACE_MS = 300;

/** Whether the service only says that a note to be removed is already gone. */
const isNoteGone = ({ event_id, message }: Extract<ServiceEvent, { type: 'error' }>): boolean =>
  event_id?.startsWith(VoiceCallThinkingNotes.DELETE_EVENT_ID_PREFIX) === true &&
  VoiceCallThinkingNotes.deleteFoundNothing(message);

/**
 * One line of a call. It opens, is live once service and microphone have answered, and closes for good; a call whose
 * line broke gets a new one, which may go on with the model's conversation.
 */
export class VoiceLine {
  readonly #args: LineArguments;
  readonly #socket: WebSocket;
  readonly #speaker: Speaker;
  readonly #scheduler: ResponseScheduler;
  readonly #firstWord: SilenceTimer;
  readonly #silenceWatch: IdleWatchdog | null;
  readonly #promptWait: Handle;
  #agentFirstGrace: Handle | null = null;
  #phase: 'opening' | 'live' | 'closed' = 'opening';
  #isReady = false;
  #microphone: Microphone | null = null;
  /** Null until the service has said which conversation this is. */
  #isFresh: boolean | null = null;
  #answer = { itemId: '', text: '', isCut: false };
  /**
   * For an answer cut off while more of it was on its way: the service takes the truncation once the item is complete.
   */
  #owedTruncation: ClientFrame | null = null;
  #isResponding = false;

  constructor(args: LineArguments) {
    this.#args = args;
    const { clock, credential, dropWhenPingsStop } = args;
    const url = VoiceLine.realtimeUrl(args);
    this.#socket = new WebSocket(url, VoiceLine.realtimeProtocols(credential));
    this.#speaker = openSpeaker({
      started: () => args.handlers.onCallEvent('agent-speech-started'),
      stopped: () => {
        if (this.#phase === 'closed') return;
        args.handlers.onCallEvent('agent-speech-stopped');
        this.#scheduler.advance();
      },
    });
    this.#scheduler = new ResponseScheduler({
      clock,
      speakerIsBusy: () => this.#speaker.isSpeaking,
      socketIsWritable: () => this.isWritable,
      create: (instructions) =>
        this.#send({ type: 'response.create', ...(instructions !== undefined && { instructions }) }),
      onAskSettled: args.handlers.onAskSettled,
    });
    this.#firstWord = new SilenceTimer({
      schedule: (delayMs, run) =>
        createDelayPolicy({ name: 'call-first-word', delayMs, clock }).arm(run).dispose,
      onFire: () => this.#greet(),
    });
    this.#silenceWatch = dropWhenPingsStop
      ? createIdleWatchdogPolicy({
          name: 'voice-call-silence',
          idleMs: LONGEST_SILENCE_MS,
          clock,
        }).arm(() =>
          this.finish({
            reason: 'remote',
            recoverable: true,
            cause: { kind: 'socket', close: 'heartbeat' },
          }),
        )
      : null;
    this.#promptWait = createDelayPolicy({
      name: 'voice-call-microphone-prompt',
      delayMs: PROMPT_WAITS_MS,
      clock,
    }).arm(() => this.#fail({ kind: 'microphone_prompt_unanswered' }));
    this.listen();
    void this.startCapture();
  }

  static realtimeUrl({ credential, reconnect }: Pick<LineArguments, 'credential' | 'reconnect'>): string {
    const { websocketUrl, model } = credential;
    if (!isDialableLine(websocketUrl))
      throw new ClientError(
        { code: failureCodes.undialableLine, boundary: 'client', retry: null },
        'The speech service gave an address that can’t be dialled.',
      );
    const url = new URL(websocketUrl);
    url.searchParams.set('model', model);
    if (reconnect?.conversationId) url.searchParams.set('conversation_id', reconnect.conversationId);
    return url.href;
  }

  static realtimeProtocols = ({ clientSecret }: VoiceCallCredential): string[] => lineProtocols(clientSecret);

  static sessionUpdateFrame(
    { instructions, tools }: Pick<VoiceCallSessionPlan, 'instructions' | 'tools'>,
    { voiceId, voiceSpeed, voiceLanguage }: CallVoice,
  ): ClientFrame {
    return {
      type: 'session.update',
      session: {
        ...(voiceId !== null && { voice: voiceId }),
        resumption: { enabled: true },
        instructions,
        turn_detection: { type: 'server_vad' },
        audio: {
          input: {
            format: CALL_AUDIO,
            transcription: {
              model: TRANSCRIPTION_MODEL,
              ...(voiceLanguage !== 'auto' && { language_hint: voiceLanguage }),
            },
          },
          output: { format: CALL_AUDIO, speed: voiceSpeed },
        },
        tools,
      },
    };
  }

  /** Otherwise frames would be dropped without a word. */
  get isWritable(): boolean {
    return this.#phase === 'live' && this.#socket.readyState === WebSocket.OPEN;
  }

  listen(): void {
    const socket = this.#socket;
    socket.addEventListener('open', () => {
      this.#args.handlers.onReached('socketOpen');
      this.configure(this.#args.voice);
    });
    socket.addEventListener('message', ({ data }) => {
      const event = typeof data === 'string' ? readServiceEvent(data) : null;
      if (!event || this.#phase === 'closed') return;
      this.#silenceWatch?.kick();
      this.#args.handlers.onSignOfLife();
      this.#take(event);
    });
    // A socket that failed closes too.
    socket.addEventListener('close', ({ code, wasClean }) =>
      this.finish({
        reason: 'remote',
        closeCode: code,
        recoverable: code !== lineCloseCodes.refused,
        cause: { kind: 'socket', close: code, isClean: wasClean },
      }),
    );
  }

  /** Also changes the voice during the call. */
  configure(voice: CallVoice): void {
    this.#send(VoiceLine.sessionUpdateFrame(this.#args.plan, voice));
  }

  async startCapture(): Promise<void> {
    const { inputDeviceId, onAudioOpen } = this.#args;
    const tellDevices = (microphone: MediaStream | null) =>
      onAudioOpen({ microphone, speaker: this.#speaker.stream });
    try {
      const microphone = await openMicrophone({
        deviceId: inputDeviceId,
        isMuted: this.#args.isMuted,
        onBlock: (samples) => {
          if (this.isWritable) this.#send({ type: 'input_audio.append', audio: encodeSamples(samples) });
        },
        onChange: tellDevices,
      });
      if (this.#phase === 'closed') return microphone.close();
      this.#microphone = microphone;
      this.#promptWait.dispose();
      tellDevices(microphone.stream);
      this.#args.handlers.onReached('micReady');
      this.#goLive();
    } catch (error) {
      const problem = deviceProblemOf(error);
      this.#fail({ kind: 'microphone_unavailable', problem, detail: errorMessage(error) });
    }
  }

  /** Greets the caller, unless the conversation goes on. `landed`: the greeting tells of results. */
  openTheConversation({ landed }: { landed: boolean }): void {
    const { reconnect, isAgentFirst, clock } = this.#args;
    if (reconnect && this.#isFresh === false) return;
    if (landed) return this.#greet({ landed });
    if (!isAgentFirst) return this.#firstWord.start();
    const grace = createDelayPolicy({
      name: 'voice-call-agent-first',
      delayMs: AGENT_FIRST_GRACE_MS,
      clock,
    });
    this.#agentFirstGrace = grace.arm(() => this.#greet());
  }

  deliver({ frames, ask }: Delivery): void {
    for (const frame of frames) this.#send(frame);
    if (ask) this.#scheduler.ask(ask);
  }

  /** Resolves once everything has been said. */
  whenSpokenAudioEnds(): Promise<void> {
    return this.#scheduler.whenQuiet();
  }

  setMuted(isMuted: boolean): void {
    this.#args.isMuted = isMuted;
    this.#microphone?.setMuted(isMuted);
  }

  close(): void {
    this.finish({ reason: 'hang_up', recoverable: false });
  }

  finish(record: CloseRecord): void {
    if (this.#phase === 'closed') return;
    const wasLive = this.#phase === 'live';
    this.#phase = 'closed';
    this.#firstWord.dispose();
    this.#agentFirstGrace?.dispose();
    this.#silenceWatch?.dispose();
    this.#promptWait.dispose();
    this.#scheduler.close();
    this.#microphone?.close();
    const brokeAnswer = this.#cutAnswer() !== null || this.#isResponding;
    this.#speaker.close();
    const recoverable = record.recoverable && record.reason !== 'hang_up';
    if (wasLive && !recoverable) playTone('ended');
    if (this.#socket.readyState <= WebSocket.OPEN)
      this.#socket.close(
        recoverable ? lineCloseCodes.resumable : lineCloseCodes.final,
        record.failure?.kind ?? record.reason,
      );
    this.#args.handlers.onClosed({ ...record, recoverable, brokeAnswer });
  }

  #fail(failure: CallFailure): void {
    this.finish({ reason: 'error', recoverable: false, failure });
  }

  #send(frame: ClientFrame): void {
    if (this.#socket.readyState === WebSocket.OPEN) this.#socket.send(JSON.stringify(frame));
  }

  #goLive(): void {
    if (this.#phase !== 'opening' || !this.#isReady || !this.#microphone || this.#isFresh === null) return;
    this.#phase = 'live';
    if (!this.#args.reconnect) playTone('connected');
    this.#args.handlers.onLive();
  }

  #greet({ landed = false } = {}): void {
    const { direction, withLandedWork } = this.#args.plan.greeting;
    this.#scheduler.ask({
      deliversNudgeId: null,
      instructions: landed ? withLandedWork : direction,
      isAResult: landed,
    });
  }

  #take(event: ServiceEvent): void {
    const { handlers, reconnect } = this.#args;
    const scheduler = this.#scheduler;
    switch (event.type) {
      case 'conversation.created':
        this.#isFresh = event.conversation_id !== reconnect?.conversationId;
        handlers.onConversationCreated(event.conversation_id);
        return this.#goLive();
      case 'session.updated':
        this.#isReady = true;
        handlers.onReached('sessionCreated');
        return this.#goLive();
      case 'ping':
        return;
      case 'input_audio.speech_started':
        this.#firstWord.callerSpoke();
        this.#agentFirstGrace?.dispose();
        scheduler.callerStarted();
        this.#interrupt();
        return handlers.onCallEvent('caller-speech-started');
      case 'input_audio.speech_stopped':
        handlers.onCallEvent('caller-speech-stopped');
        return scheduler.callerStopped();
      case 'input_audio.transcript':
        return handlers.onTranscriptTurn('user', event.text, event.item_id);
      case 'response.created':
        this.#firstWord.agentSpoke();
        this.#isResponding = true;
        scheduler.responseStarted(event.by);
        return handlers.onCallEvent('response-create');
      case 'response.transcript':
        if (this.#isCut(event.item_id)) return;
        this.#answer.text = event.text;
        return handlers.onTranscriptTurn('assistant', event.text, event.item_id);
      case 'response.audio':
        if (this.#isCut(event.item_id)) return;
        scheduler.responseSpoke();
        this.#speaker.play(event.item_id, decodeSamples(event.audio));
        return handlers.onAudioReceived();
      case 'response.tool_call':
        return handlers.onToolCall({
          callId: event.call_id,
          name: event.name,
          argumentsJson: event.arguments,
        });
      case 'response.done':
        this.#isResponding = false;
        if (this.#owedTruncation) this.#send(this.#owedTruncation);
        this.#owedTruncation = null;
        return scheduler.responseEnded(event.status);
      case 'error':
        if (isNoteGone(event)) return;
        handlers.onCallEvent('protocol-error');
        // Once live, the service goes on after it has refused a frame.
        if (this.#phase === 'opening') this.#fail({ kind: 'realtime_rejected' });
    }
  }

  /** Whether the caller has cut this answer off. The rest of it isn't played. */
  #isCut(itemId: string): boolean {
    if (this.#answer.itemId !== itemId) this.#answer = { itemId, text: '', isCut: false };
    return this.#answer.isCut;
  }

  #interrupt(): void {
    const cut = this.#cutAnswer();
    if (!cut) return;
    const truncation: ClientFrame = {
      type: 'conversation.item.truncate',
      item_id: cut.itemId,
      audio_end_ms: cut.playedMs,
    };
    if (this.#isResponding) this.#owedTruncation = truncation;
    else this.#send(truncation);
    this.#args.handlers.onCallEvent('caller-interrupted');
  }

  /** Silences the Bot. Its turn keeps what was heard of it. */
  #cutAnswer(): CutAnswer | null {
    const cut = this.#speaker.cut();
    if (!cut || this.#answer.itemId !== cut.itemId) return cut;
    this.#answer.isCut = true;
    const { text } = this.#answer;
    const heard = splitHeardTranscript(text, cut.playedMs, cut.receivedMs, this.#isResponding);
    this.#args.handlers.onTranscriptTurn('assistant', heard.heardPrefix, cut.itemId);
    return cut;
  }
}
