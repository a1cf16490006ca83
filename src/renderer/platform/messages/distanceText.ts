export const distanceText = (distance: number, unit: 'km' | 'mi', locale: string): string =>
  distance.toLocaleString(locale, {
    style: 'unit',
    unit: unit === 'km' ? 'kilometer' : 'mile',
    maximumFractionDigits: 1,
  });
