import {
  type SynthesizedSpeech,
  TAMB_SYNTHESIZE_DEADLINE_MS,
  TambSynthesizeEmptyTextError,
  TambSynthesizeTextTooLongError,
  tambSynthesisTextVerdict,
} from '../../contracts/host/methods/speech.ts';
import type { Clock } from '../../foundation/clock.ts';
import { createDeadlinePolicy } from '../../foundation/timing/deadline.ts';
import { withoutAbsent } from '../../foundation/withoutAbsent.ts';
import { AiMethods, type TextToSpeechResponse } from '../../proto/duzaziru/v1/ai_pb.js';
import { serviceOf } from '../../proto/serviceOf.ts';
import type { BackendAccess } from '../accounts/backend/backendAccess.ts';
import { createTambMivrenBackendClient } from '../accounts/backend/backendClient.ts';

export interface SpeechSynthesisClient {
  synthesize(of: { text: string; voiceId?: string | undefined }): Promise<SynthesizedSpeech>;
}

const AiService = serviceOf('duzaziru.v1.AiService', AiMethods);

/** Times that don't fit the text would light up the wrong words. */
function charTimesOf(text: string, { charStartMs, charEndMs }: TextToSpeechResponse) {
  if (charStartMs.length !== text.length || charEndMs.length !== text.length) return undefined;
  return charStartMs.map((startMs, index) => ({ startMs, endMs: charEndMs[index] ?? startMs }));
}

export function createSpeechSynthesisClient({
  access,
  clock,
}: {
  access: BackendAccess;
  clock: Clock;
}): SpeechSynthesisClient {
  const deadline = createDeadlinePolicy({
    name: 'mivren-text-to-speech',
    timeoutMs: TAMB_SYNTHESIZE_DEADLINE_MS,
    clock,
  });
  return {
    async synthesize({ text, voiceId }) {
      const verdict = tambSynthesisTextVerdict(text);
      if (verdict === 'empty') throw new TambSynthesizeEmptyTextError();
      if (verdict === 'too-long') throw new TambSynthesizeTextTooLongError();
      const trimmed = text.trim();
      const reply = await deadline.run((signal) =>
        createTambMivrenBackendClient(AiService, access).textToSpeech(
          withoutAbsent({ text: trimmed, withTimestamps: true, voiceId: voiceId || undefined }),
          { signal },
        ),
      );
      return {
        audioBase64: Buffer.from(reply.audio).toString('base64'),
        mimeType: reply.mimeType,
        ...withoutAbsent({ charTimesMs: charTimesOf(trimmed, reply) }),
      };
    },
  };
}
