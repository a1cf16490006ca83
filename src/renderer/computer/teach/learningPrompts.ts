import { learningPrompts } from '../../../contracts/coordinator/teachRecording.ts';
import { createRetryPolicy } from '../../../foundation/timing/retry.ts';
import type { Client } from '../../client/client.ts';
import { teachRecordingRichText } from '../../client/rich-text/teachRecordingText.ts';
import { sendPromptWithEffects } from '../../client/send/sendPrompt.ts';
import { malformedReplyFailure } from '../../client/transport/failures.ts';

/** The window's sends by prompt id: the box offers a prompt again when its confirmation was lost. */
const sends = new Map<string, Promise<unknown>>();

/** Once a recording is finished, no button is left that would ask for its prompts again. */
const reading = createRetryPolicy({
  name: 'teach-learning-prompts',
  initialDelayMs: 1000,
  maxDelayMs: 8000,
  maxAttempts: 5,
});

/** A prompt is confirmed once the journal has it, so that a crash in between can't lose it. */
export async function sendLearningPrompts(client: Client, agentId: string): Promise<void> {
  const { source } = client;
  const account = client.accountScope();
  const reply = await reading.runWithRetry(() => source.takeTeachLearningPrompts({ agentId }), account);
  const offered = learningPrompts.check(reply, []);
  if (!offered.ok) throw malformedReplyFailure('The prompts of the recording are malformed.');
  for (const { promptId, prompt } of offered.value) {
    if (account.aborted) return;
    const send =
      sends.get(promptId) ??
      sendPromptWithEffects(client, {
        agentId,
        prompt,
        richText: teachRecordingRichText(prompt),
        initiator: 'teach_recording',
      });
    sends.set(promptId, send);
    await send.catch((error: unknown) => {
      sends.delete(promptId);
      throw error;
    });
    await source.confirmTeachLearningPrompt({ promptId });
  }
}
