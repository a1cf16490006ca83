import type { Client } from '../../client/client.ts';
import { sendLearningPrompts } from './learningPrompts.ts';

export async function endRecording(
  client: Client,
  agentId: string,
  step: 'finish' | 'discard',
): Promise<void> {
  await client.teachRecording.stop(agentId, { save: step === 'finish' });
  if (step === 'finish') await sendLearningPrompts(client, agentId);
}
