import { isKeyOf } from '../../../foundation/validate/records.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { text } from './messages.ts';

const labels = {
  connected: text.connected,
  disconnected: text.disconnected,
  error: text.error,
  initializing: text.initializing,
  needsGrant: text.needsGrant,
  disabledByTeamAdminPolicy: text.disabledByTeamAdminPolicy,
};

/** A connector's status, in a word or two. `verb`: what the button beside it is called. */
export function serverStatusLabel(
  say: Texts['say'],
  status: string,
  verb: 'authorize' | 'connect' = 'authorize',
): string {
  if (status === 'needsAuth') return say(text[verb]);
  return isKeyOf(labels, status) ? say(labels[status]) : status;
}
