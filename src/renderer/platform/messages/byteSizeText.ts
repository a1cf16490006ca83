const units = ['byte', 'kilobyte', 'megabyte', 'gigabyte', 'terabyte'];

/** Such as "1.5 MB". A unit is 1024 of the one before, as in file managers. */
export function byteSizeText(bytes: number, locale: string): string {
  const steps = bytes > 0 ? Math.min(Math.floor(Math.log2(bytes) / 10), units.length - 1) : 0;
  const size = bytes / 1024 ** steps;
  return new Intl.NumberFormat(locale, {
    style: 'unit',
    unit: units[steps],
    unitDisplay: steps === 0 ? 'long' : 'short',
    maximumFractionDigits: size < 10 ? 1 : 0,
  }).format(size);
}
