import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import { nonEmptyText, text, textMatching } from '../../../foundation/validate/namedValidators.ts';
import { payloadRead } from '../../../foundation/validate/payload.ts';
import { rpcOptional } from '../../../foundation/validate/rpcValidator.ts';

const TEXT_MAX_LENGTH = 1500;

export const TAMB_SYNTHESIZE_DEADLINE_MS = 30_000;

export class TambSynthesizeEmptyTextError extends Error {
  override readonly name = 'TambSynthesizeEmptyTextError';
  constructor() {
    super('Cannot synthesize empty text.');
  }
}

export class TambSynthesizeTextTooLongError extends Error {
  override readonly name = 'TambSynthesizeTextTooLongError';
  constructor() {
    super(`Cannot synthesize more than ${TEXT_MAX_LENGTH} characters of text.`);
  }
}

/** Whether a text can be read aloud in one go. */
export function tambSynthesisTextVerdict(value: string): 'ok' | 'empty' | 'too-long' {
  const { length } = value.trim();
  if (length === 0) return 'empty';
  return length > TEXT_MAX_LENGTH ? 'too-long' : 'ok';
}

const speechText = textMatching(
  `non-blank text of at most ${TEXT_MAX_LENGTH} characters`,
  (value) => tambSynthesisTextVerdict(value) === 'ok',
);

const audio = payloadRead('non-empty audio bytes', (value) => {
  const bytes = value instanceof ArrayBuffer ? new Uint8Array(value) : value;
  return bytes instanceof Uint8Array && bytes.length > 0 ? bytes : null;
});

export interface SynthesizedSpeech {
  audioBase64: string;
  mimeType: string;
  /** When each character of the trimmed text is spoken. */
  charTimesMs?: { startMs: number; endMs: number }[];
}

export const speechMethods = {
  transcribeAudio: rpcMethod<{ text: string; transcriptionTimeMs: number }>().args({
    audio,
    mimeType: text,
    language: rpcOptional(text),
  }),
  synthesizeSpeech: rpcMethod<SynthesizedSpeech>().args({ text: speechText, voiceId: rpcOptional(text) }),

  // One dictation at a time; its text comes as events.
  startDictation: rpcMethod<{ sessionId: string }>().args({ language: rpcOptional(text) }),
  pushDictationAudio: rpcMethod().args({ sessionId: nonEmptyText, pcm16: audio }),
  stopDictation: rpcMethod<{ text: string }>().args({ sessionId: nonEmptyText }),
  cancelDictation: rpcMethod().args({ sessionId: nonEmptyText }),
};
