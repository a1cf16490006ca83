export interface LocaleNumberSymbols {
  decimal: string;
  group: string;
  /** From 1 to 9, then 0. Null for the digits of ASCII. */
  digits: string | null;
  /** Null where large numbers aren't grouped. */
  grouping: { primary: number; secondary: number; minDigits: 4 | 5 } | null;
}

const known = new Map<string, LocaleNumberSymbols>();

export function localeNumberSymbols(locale: string): LocaleNumberSymbols {
  const symbols = known.get(locale) ?? readSymbols(locale);
  known.set(locale, symbols);
  return symbols;
}

function readSymbols(tag: string): LocaleNumberSymbols {
  // Whoever reads English in Germany or South Africa takes "1,000" for a thousand, as everywhere in the app.
  const locale = /^en\b/.test(tag) ? 'en' : tag;
  const plain = new Intl.NumberFormat(locale);
  const valuesOf = (value: number, type: string) =>
    plain
      .formatToParts(value)
      .filter((part) => part.type === type)
      .map((part) => part.value);
  const digits = new Intl.NumberFormat(locale, { useGrouping: false }).format(1_234_567_890);
  const group = valuesOf(1_234_567.5, 'group')[0] ?? ',';
  const integers = valuesOf(1_234_567_890, 'integer');
  const primary = integers.at(-1)?.length || 3;
  return {
    decimal: valuesOf(1_234_567.5, 'decimal')[0] ?? '.',
    group,
    digits: digits === '1234567890' ? null : digits,
    grouping:
      integers.length > 1 && group !== ''
        ? {
            primary,
            secondary: integers.at(-2)?.length || primary,
            minDigits: valuesOf(1234, 'group').length > 0 ? 4 : 5,
          }
        : null,
  };
}
