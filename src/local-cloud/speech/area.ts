import { AiMethods, SttControl_Type, SttServerMessage_Kind } from '../../proto/duzaziru/v1/ai_pb.js';
import { backendMethods } from '../backend/methods.ts';
import type { CloudArea, CloudParts } from '../parts.ts';
import { Refused } from '../world/refused.ts';
import { createLoudnessHearer } from './loudnessHearer.ts';
import { speakAloud } from './speakingVoice.ts';
import { wavOf } from './wavFile.ts';

/** What tests can set for speech. */
export interface SpeechHabits {
  /**
   * What the service hears when somebody dictates, word by word. Without it, the text admits that nothing was
   * understood.
   */
  dictated?: string;
}

const NOT_UNDERSTOOD =
  '[The local cloud hears you speak, but it can’t understand speech. With a real service, your words would stand here.]';
const MS_PER_WORD = 300;
const SPOKEN_SAMPLE_RATE = 24_000;
const LONGEST_TEXT = 1500;
/** A kind of message without words, which only later versions of the app know. */
const UNKNOWN_KIND: number = 99;

/** Dictation and reading aloud. Calls have a service of their own. */
export function speechArea({ habits, clock }: CloudParts): CloudArea {
  const readWords = () => (habits.speech?.dictated ?? NOT_UNDERSTOOD).split(' ');
  return {
    methods: [
      backendMethods('AiService', AiMethods, {
        async *streamStt(messages) {
          const words = readWords();
          let samplesPerMs = 16;
          let isSpeaking = false;
          let [spokenMs, told] = [0, 0];
          let hearer = createLoudnessHearer({ sampleRate: 16_000, started() {}, stopped() {} });
          const textOf = (count: number) => words.slice(0, count).join(' ');
          const kind = SttServerMessage_Kind.TRANSCRIPT;
          for await (const { payload } of messages) {
            if (payload.case === 'config') {
              const sampleRate = payload.value.sampleRateHz ?? 16_000;
              samplesPerMs = sampleRate / 1000;
              hearer = createLoudnessHearer({
                sampleRate,
                started: () => (isSpeaking = true),
                stopped: () => (isSpeaking = false),
              });
            } else if (payload.case === 'audio') {
              const samples = new Int16Array(Uint8Array.from(payload.value.pcm16).buffer);
              hearer.hear(samples);
              if (!isSpeaking) continue;
              spokenMs += samples.length / samplesPerMs;
              const count = Math.min(words.length, Math.ceil(spokenMs / MS_PER_WORD));
              if (count === told) continue;
              told = count;
              yield { kind, text: textOf(count) };
              yield { kind: UNKNOWN_KIND };
            } else if (payload.case === 'control') {
              if (payload.value.type === SttControl_Type.CANCEL) return;
              break;
            }
          }
          if (told > 0) {
            yield { kind, text: textOf(words.length), isFinal: true };
            // The click of the button is taken for a word at first.
            yield { kind, text: 'tick' };
            yield { kind, isFinal: true };
          }
          yield { kind: SttServerMessage_Kind.DONE };
        },
        async transcribeAudio({ audio }) {
          if (audio.length === 0) throw new Refused('invalid', 'There is no sound.');
          return { text: readWords().join(' '), transcriptionTimeMs: 1n };
        },
        async textToSpeech({ text, voiceId, speed, language, withTimestamps }) {
          if (text.trim() === '' || text.length > LONGEST_TEXT)
            throw new Refused('invalid', `The text must have 1 to ${LONGEST_TEXT} characters.`);
          const startedAt = clock.monotonicNow();
          const sound = await speakAloud(text, {
            sampleRate: SPOKEN_SAMPLE_RATE,
            ...(voiceId !== undefined && { voiceId }),
            ...(speed !== undefined && { speed }),
            ...(language !== undefined && { language }),
          });
          // An emoji such as 🎉 is one character.
          const characters = withTimestamps ? Array.from(text) : [];
          const msPerCharacter = (sound.samples.length / sound.sampleRate / characters.length) * 1000;
          const timeOf = (index: number) => Math.round(index * msPerCharacter);
          return {
            audio: wavOf(sound),
            mimeType: 'audio/wav',
            synthesisTimeMs: BigInt(Math.round(clock.monotonicNow() - startedAt)),
            charStartMs: characters.map((_, index) => timeOf(index)),
            charEndMs: characters.map((_, index) => timeOf(index + 1)),
          };
        },
      }),
    ],
  };
}
