import type { AsyncTask } from '../../../contracts/coordinator/backgroundWork.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { text } from './messages.ts';

export function taskRowLabel({ say }: Texts, { label, labelKind, labelParams }: AsyncTask): string {
  const id = labelParams?.id;
  if (labelKind === 'background_task') return say(text.backgroundTask);
  if (labelKind === 'background_command' && id) return say(text.backgroundCommand, { id });
  if (labelKind === 'cloud_agent' && id) return say(text.cloudAgent, { id });
  return label;
}
