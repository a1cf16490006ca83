import type { Machine } from '../../../../contracts/host/machines.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { dateText } from '../../../platform/messages/dateTexts.ts';
import { text } from './messages.ts';

export function machineActivityOf(
  { say, locale }: Texts,
  { isCurrent, connected, lastRegisteredAtMs }: Machine,
): string {
  if (isCurrent) return say(text.thisComputer);
  if (connected) return say(text.connected);
  if (!lastRegisteredAtMs) return '';
  const date = dateText(lastRegisteredAtMs, 'date', locale);
  return say(text.lastSeen, { date });
}
