import { PassThrough } from 'node:stream';
import type { Clock } from '../../foundation/clock.ts';
import { TambDomainError } from '../../foundation/errors/domainError.ts';
import { DICTATION_SAMPLE_RATE } from '../../foundation/model/dictation.ts';
import { DEFAULT_VOICE_LANGUAGE, normalizeVoiceLanguage } from '../../foundation/model/bots/voiceSettings.ts';
import { wordGap } from '../../foundation/plain-text/wordGap.ts';
import { createDeadlinePolicy, DeadlineExceededError } from '../../foundation/timing/deadline.ts';
import { createIdleWatchdogPolicy, type IdleWatchdog } from '../../foundation/timing/idleWatchdog.ts';
import { withoutAbsent } from '../../foundation/withoutAbsent.ts';
import { AiMethods, SttControl_Type, SttServerMessage_Kind } from '../../proto/duzaziru/v1/ai_pb.js';
import { serviceOf } from '../../proto/serviceOf.ts';
import type { BackendAccess } from '../accounts/backend/backendAccess.ts';
import { createTambMivrenBackendClient } from '../accounts/backend/backendClient.ts';

class EmptyAudioError extends TambDomainError {
  override name = 'EmptyAudioError';
}

class TranscriptionRefusedError extends TambDomainError {
  override name = 'TranscriptionRefusedError';
}

export interface DictationStream {
  /** Mono samples of 16 bits. */
  pushAudio(pcm16: Uint8Array): void;
  /** Gives the whole text. */
  stop(): Promise<string>;
  cancel(): void;
}

export interface DictationListeners {
  /** Hears all of the text so far, each time that it changes, also while `stop` waits for the last words. */
  onText(text: string): void;
  /** The service has ended the stream by itself. `stop` tells what came of it. */
  onEnded(): void;
}

export interface TranscriptionClient {
  transcribe(clip: {
    audio: Uint8Array;
    mimeType: string;
    language?: string | undefined;
  }): Promise<{ text: string; transcriptionTimeMs: number }>;
  /** Takes audio at once, while the call is still on its way. */
  openDictation(of: DictationListeners & { language?: string | undefined }): DictationStream;
}

const CLIP_TIMEOUT_MS = 60_000;
/** On a slow line, the last words may take a while. Silence for so long means that it is dead. */
const LAST_WORDS_SILENCE_MS = 15_000;

const AiService = serviceOf('duzaziru.v1.AiService', AiMethods);

/** The service wants a language or none; "auto" means that it finds out itself. */
function spokenLanguageOf(language: string | undefined): string | undefined {
  const known = normalizeVoiceLanguage(language);
  return known === DEFAULT_VOICE_LANGUAGE ? undefined : known;
}

/** The service knows formats by their plain names: no codecs. */
const formatOf = (mimeType: string) => mimeType.split(';', 1)[0]?.trim().toLowerCase() || 'audio/webm';

export function createTranscriptionClient({
  access,
  clock,
}: {
  access: BackendAccess;
  clock: Clock;
}): TranscriptionClient {
  const clipDeadline = createDeadlinePolicy({
    name: 'mivren-transcribe-audio',
    timeoutMs: CLIP_TIMEOUT_MS,
    clock,
  });
  const lastWordsSilence = createIdleWatchdogPolicy({
    name: 'dictation-last-words',
    idleMs: LAST_WORDS_SILENCE_MS,
    clock,
  });

  return {
    async transcribe({ audio, mimeType, language }) {
      if (audio.length === 0) throw new EmptyAudioError('There is no sound to transcribe.');
      const request = { audio: Uint8Array.from(audio), mimeType: formatOf(mimeType) };
      const { text, transcriptionTimeMs } = await clipDeadline.run((signal) =>
        createTambMivrenBackendClient(AiService, access).transcribeAudio(
          withoutAbsent({ ...request, language: spokenLanguageOf(language) }),
          { signal },
        ),
      );
      return { text, transcriptionTimeMs: Number(transcriptionTimeMs) };
    },

    openDictation({ language, onText, onEnded }) {
      const outgoing = new PassThrough({ objectMode: true });
      const calling = new AbortController();
      const say = (payload: object) => {
        if (!outgoing.writableEnded) outgoing.write({ payload });
      };
      let isOver = false;
      let silence: IdleWatchdog | undefined;

      const listen = async () => {
        const client = createTambMivrenBackendClient(AiService, { ...access, httpVersion: '2' });
        let text = '';
        let settled = '';
        for await (const heard of client.streamStt(outgoing, { signal: calling.signal })) {
          if (heard.kind === SttServerMessage_Kind.ERROR)
            throw new TranscriptionRefusedError('The service couldn’t write down what was said.');
          if (heard.kind === SttServerMessage_Kind.DONE) break;
          // Some messages carry no words. Of those, only a final one takes back a guess.
          if (heard.text !== '' || heard.isFinal) text = settled + wordGap(settled, heard.text) + heard.text;
          if (heard.isFinal) settled = text;
          silence?.kick();
          if (!calling.signal.aborted) onText(text);
        }
        return text;
      };
      const config = withoutAbsent({
        language: spokenLanguageOf(language),
        sampleRateHz: DICTATION_SAMPLE_RATE,
      });
      say({ case: 'config', value: config });
      const hearing = listen();
      const noteEnd = () => {
        outgoing.end();
        if (!isOver) onEnded();
      };
      hearing.then(noteEnd, noteEnd);

      return {
        pushAudio: (pcm16) => say({ case: 'audio', value: { pcm16 } }),
        async stop() {
          isOver = true;
          say({ case: 'control', value: { type: SttControl_Type.FINISH } });
          outgoing.end();
          // Words are missing then, and the user has to know.
          const { promise: died, reject } = Promise.withResolvers<never>();
          silence = lastWordsSilence.arm(() => reject(new DeadlineExceededError(lastWordsSilence.name)));
          try {
            return await Promise.race([hearing, died]);
          } finally {
            silence.dispose();
            calling.abort();
          }
        },
        cancel() {
          isOver = true;
          outgoing.end();
          calling.abort();
        },
      };
    },
  };
}
