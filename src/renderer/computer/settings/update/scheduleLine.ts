import type { ComputerUpgradeSchedule } from '../../../../contracts/host/computerUpgrade.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { clockText } from '../../../platform/messages/dateTexts.ts';
import { text } from './messages.ts';

export const isUnderWay = ({ state }: ComputerUpgradeSchedule): boolean =>
  state === 'claimed' || state === 'running';

export function upgradeScheduleLine({ say, locale }: Texts, schedule: ComputerUpgradeSchedule): string {
  const { state, localTime, timeZone } = schedule;
  if (isUnderWay(schedule)) return say(text.inProgress);
  if (state === 'failed' || state === 'missed') return say(text[state]);
  return say(state === 'waiting-for-image' ? text.automatic : text.scheduledFor, {
    0: clockText(localTime, locale),
    1: timeZone.replaceAll('_', ' '),
  });
}
