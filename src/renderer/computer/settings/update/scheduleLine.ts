import type { ComputerUpgradeSchedule } from '../../../../contracts/host/computerUpgrade.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { text } from './messages.ts';

export const isUnderWay = ({ state }: ComputerUpgradeSchedule): boolean =>
  state === 'claimed' || state === 'running';

export function upgradeScheduleLine({ say, locale }: Texts, schedule: ComputerUpgradeSchedule): string {
  const { state, localTime, timeZone } = schedule;
  if (isUnderWay(schedule)) return say(text.inProgress);
  if (state === 'failed' || state === 'missed') return say(text[state]);
  // A time on the wall has no day, so any will do.
  const time = new Intl.DateTimeFormat(locale, { timeStyle: 'short', timeZone: 'UTC' }).format(
    new Date(`2000-01-01T${localTime}Z`),
  );
  return say(state === 'waiting-for-image' ? text.automatic : text.scheduledFor, {
    0: time,
    1: timeZone.replaceAll('_', ' '),
  });
}
