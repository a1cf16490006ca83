import { expect, onTestFinished, test, vi } from 'vitest';
import { dateText } from './dateTexts.ts';

test.each([
  ['in winter', '2027-01-15', ['America/Denver', 'America/Phoenix'], '2027-07-05', ['10:00 AM', '9:00 AM']],
  ['in summer', '2027-10-01', ['America/Chicago', 'America/Bogota'], '2027-12-20', ['10:00 AM', '11:00 AM']],
])(
  'after travelling, times are shown in the new time zone, even if both zones agree %s',
  (_, today, zones, day, hours) => {
    vi.useFakeTimers({ now: Date.parse(today), toFake: ['Date'] });
    onTestFinished(() => void vi.useRealTimers());
    onTestFinished(() => void vi.unstubAllEnvs());
    const hourIn = (zone: string) => {
      vi.stubEnv('TZ', zone);
      return dateText(Date.parse(`${day}T16:00Z`), 'time', 'en');
    };
    expect(zones.map(hourIn)).toEqual(hours);
  },
);
