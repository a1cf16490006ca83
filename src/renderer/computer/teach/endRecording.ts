import type { Client } from '../../client/client.ts';
import { texts } from '../../platform/messages/activeCatalog.ts';
import { sendLearningPrompts } from './learningPrompts.ts';
import { text } from './messages.ts';

export async function endRecording(
  client: Client,
  agentId: string,
  step: 'finish' | 'discard',
): Promise<void> {
  if (step === 'discard' && !(await isDiscardMeant(client))) return;
  await client.teachRecording.stop(agentId, { save: step === 'finish' });
  if (step === 'finish') await sendLearningPrompts(client, agentId);
}

/** Asks, since the button is next to the one that keeps the recording. */
function isDiscardMeant({ alert }: Client): Promise<boolean> {
  const { say } = texts.get();
  return alert.alert({
    kind: 'confirm',
    title: say(text.discardTitle),
    confirmLabel: say(text.discard),
    destructive: true,
    initialFocus: 'cancel',
  });
}
