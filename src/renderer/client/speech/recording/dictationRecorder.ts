import type { Clock, Handle } from '../../../../foundation/clock.ts';
import { DICTATION_SAMPLE_RATE } from '../../../../foundation/model/dictation.ts';
import { createDeadlinePolicy } from '../../../../foundation/timing/deadline.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import { MINUTE_MS } from '../../../../foundation/timing/durations.ts';
import { captureMicrophonePcm16, type SoundCapture } from '../../../platform/audio/captureMicrophonePcm16.ts';
import { deviceProblemOf } from '../../../platform/audio/deviceProblem.ts';
import { closeStream, openMicrophoneStream } from '../../../platform/audio/microphoneStream.ts';
import { captureError } from '../../../platform/errorReports.ts';
import type { DictationSession, DictationStarter } from './dictationSession.ts';
import type { VoiceInputFault } from './dictationTypes.ts';

export type RecorderState =
  | { phase: 'activating' | 'processing' }
  | { phase: 'recording'; startedAtMs: number; stream: MediaStream }
  | { phase: 'idle'; fault: VoiceInputFault | null };

export interface DictationRecorder {
  start(): void;
  stop(): void;
  /** Ends the recording and keeps nothing of it. */
  cancel(): void;
}

export interface DictationRecorderDeps {
  clock: Clock;
  openStream: DictationStarter;
  getInputDeviceId(): string | null;
  getLanguage?(): string | undefined;
  onState(state: RecorderState): void;
  onPartialText(text: string): void;
  /** Called once for each recording that brought text, before the recorder is idle. */
  onFinalText(text: string): void;
}

interface Recording {
  startedAtMs: number;
  microphone: MediaStream | null;
  capture: SoundCapture | null;
  /** What was said before the service was connected. */
  held: Int16Array<ArrayBuffer>[];
  session: DictationSession | null;
  ceiling: Handle | null;
  fault: VoiceInputFault | null;
  isStopped: boolean;
  hasEnded: boolean;
  text: string;
}

const FORMAT = { sampleRate: DICTATION_SAMPLE_RATE, blockSize: 2048 };
/** A shorter press was a slip. */
const SHORTEST_MS = 500;

/**
 * Turns speech into text. Recording begins before the service is connected, and the microphone closes as soon as the
 * user stops, while the last words are still being written down. Only the newest recording counts.
 */
export function createDictationRecorder(deps: DictationRecorderDeps): DictationRecorder {
  const { clock, openStream, onState } = deps;
  const opening = createDeadlinePolicy({ name: 'dictation-open-stream', timeoutMs: 10_000, clock });
  const ceiling = createDelayPolicy({ name: 'dictation-recording', delayMs: 10 * MINUTE_MS, clock });
  let current: Recording | null = null;

  const silence = (own: Recording) => {
    own.ceiling?.dispose();
    closeStream(own.microphone);
  };
  /** When the user stops, the last words are still on their way. */
  const hearOut = async (own: Recording) => {
    await own.capture?.stop();
    silence(own);
  };
  const settle = (own: Recording, text: string, fault: VoiceInputFault | null) => {
    if (current !== own) return;
    current = null;
    if (text.trim() !== '') deps.onFinalText(text.trim());
    onState({ phase: 'idle', fault });
  };
  const finish = async (own: Recording, session: DictationSession) => {
    await hearOut(own);
    if (current !== own) return;
    try {
      // Another window may have taken the microphone over. What the user has seen written stays.
      settle(own, (await session.stop()) || own.text, own.fault);
    } catch (error) {
      captureError(error, { area: 'dictation', level: 'warning' });
      settle(own, own.text, 'failed');
    }
  };
  const stop = () => {
    const own = current;
    if (!own || own.isStopped) return;
    own.isStopped = true;
    const wasSlip = !own.fault && !own.hasEnded && clock.now() - own.startedAtMs < SHORTEST_MS;
    if (!own.microphone || wasSlip) {
      silence(own);
      own.session?.cancel();
      return settle(own, '', own.fault);
    }
    onState({ phase: 'processing' });
    void (own.session ? finish(own, own.session) : hearOut(own));
  };
  const open = async (own: Recording): Promise<DictationSession> => {
    const coming = openStream({
      language: deps.getLanguage?.(),
      onText(text) {
        own.text = text;
        if (current === own) deps.onPartialText(text);
      },
      onEnded() {
        own.hasEnded = true;
        if (current === own && own.session) stop();
      },
    });
    try {
      return await opening.run(() => coming);
    } catch (error) {
      coming.then(
        (late) => late.cancel(),
        () => {},
      );
      throw error;
    }
  };
  const listen = (own: Recording, microphone: MediaStream) => {
    own.microphone = microphone;
    own.capture = captureMicrophonePcm16(microphone, FORMAT, (samples) => {
      if (own.session) own.session.push(samples);
      else own.held.push(samples);
    });
    for (const track of microphone.getTracks()) track.addEventListener('ended', () => void replace(own));
    onState({ phase: 'recording', startedAtMs: own.startedAtMs, stream: microphone });
  };
  /** The microphone has vanished, like a headset with an empty battery. What was said until then comes first. */
  const replace = async (own: Recording) => {
    const isOver = () => current !== own || own.isStopped;
    if (isOver()) return;
    await own.capture?.stop();
    const next = isOver() ? null : await openMicrophoneStream(deps.getInputDeviceId()).catch(() => null);
    if (isOver()) return closeStream(next);
    closeStream(own.microphone);
    if (next) return listen(own, next);
    own.fault = 'missing';
    stop();
  };
  const record = async (own: Recording) => {
    const microphone = await openMicrophoneStream(deps.getInputDeviceId());
    if (current !== own) return closeStream(microphone);
    own.ceiling = ceiling.arm(stop);
    listen(own, microphone);

    const session = await open(own);
    if (current !== own) return session.cancel();
    for (const samples of own.held.splice(0)) session.push(samples);
    own.session = session;
    if (own.isStopped) await finish(own, session);
    else if (own.hasEnded) stop();
  };

  return {
    start() {
      if (current) return;
      const own: Recording = {
        startedAtMs: clock.now(),
        microphone: null,
        capture: null,
        held: [],
        session: null,
        ceiling: null,
        fault: null,
        isStopped: false,
        hasEnded: false,
        text: '',
      };
      current = own;
      onState({ phase: 'activating' });
      record(own).catch((error: unknown) => {
        if (current !== own) return;
        silence(own);
        const fault = deviceProblemOf(error);
        if (fault === 'failed') captureError(error, { area: 'dictation', level: 'warning' });
        settle(own, '', fault);
      });
    },
    stop,
    cancel() {
      const own = current;
      if (!own) return;
      current = null;
      silence(own);
      own.session?.cancel();
      onState({ phase: 'idle', fault: null });
    },
  };
}
