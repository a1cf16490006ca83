import type { WeatherRecord } from '../../../../card-formats/weather/weather.ts';
import { dateText } from '../../../platform/messages/dateTexts.ts';

const KM_PER_MILE = 1.609344;

export type WeatherFormats = ReturnType<typeof weatherFormatsOf>;

/** Figures in the forecast's scale, and times on the clock of its place. */
export function weatherFormatsOf(
  { temperatureScale, timeZone }: Pick<WeatherRecord, 'temperatureScale' | 'timeZone'>,
  locale: string,
) {
  const isMetric = temperatureScale === 'celsius';
  const formatOf = (options: Intl.NumberFormatOptions) =>
    new Intl.NumberFormat(locale, { maximumFractionDigits: 0, signDisplay: 'negative', ...options });
  const [whole, percent] = [formatOf({}), formatOf({ style: 'percent' })];
  const speed = formatOf({ style: 'unit', unit: isMetric ? 'kilometer-per-hour' : 'mile-per-hour' });
  return {
    temperature: (celsius: number) => `${whole.format(isMetric ? celsius : celsius * 1.8 + 32)}°`,
    /** For the card's main figure, since the button beside it names the other one. */
    scaleLetter: isMetric ? 'C' : 'F',
    wind: (kph: number) => speed.format(isMetric ? kph : kph / KM_PER_MILE),
    percent: (fraction: number) => percent.format(fraction),
    hour: (atMs: number) => dateText(atMs, 'hour', locale, timeZone),
    moment: (atMs: number) => dateText(atMs, 'dayAndTime', locale, timeZone),
    weekday: (date: string) => dateText(new Date(date), 'shortWeekday', locale, 'UTC'),
    day: (date: string) => dateText(new Date(date), 'longWeekdayAndDay', locale, 'UTC'),
  };
}
