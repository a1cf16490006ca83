import { expect, onTestFinished, test, vi } from 'vitest';
import { dateText } from './dateTexts.ts';

test('a traveller reads the new zone’s hours of a summer’s day also if both agree in winter', () => {
  vi.useFakeTimers({ now: Date.UTC(2027, 0, 15), toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  onTestFinished(() => void vi.unstubAllEnvs());
  const hourIn = (zone: string) => {
    vi.stubEnv('TZ', zone);
    return dateText(Date.UTC(2027, 6, 5, 16), 'time', 'en');
  };
  expect(['America/Denver', 'America/Phoenix'].map(hourIn)).toEqual(['10:00 AM', '9:00 AM']);
});
