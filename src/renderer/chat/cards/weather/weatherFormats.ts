import type { WeatherRecord } from '../../../../card-formats/weather/weather.ts';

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
  const hour = new Intl.DateTimeFormat(locale, { hour: 'numeric', timeZone });
  const dateText = (date: string, options: Intl.DateTimeFormatOptions) =>
    new Date(date).toLocaleDateString(locale, { ...options, timeZone: 'UTC' });
  return {
    temperature: (celsius: number) => `${whole.format(isMetric ? celsius : celsius * 1.8 + 32)}°`,
    wind: (kph: number) => speed.format(isMetric ? kph : kph / KM_PER_MILE),
    percent: (fraction: number) => percent.format(fraction),
    hour: (atMs: number) => hour.format(atMs),
    moment: (atMs: number) =>
      new Date(atMs).toLocaleString(locale, {
        month: 'short',
        day: 'numeric',
        hour: 'numeric',
        minute: '2-digit',
        timeZone,
      }),
    weekday: (date: string) => dateText(date, { weekday: 'short' }),
    day: (date: string) => dateText(date, { weekday: 'long', month: 'short', day: 'numeric' }),
  };
}
