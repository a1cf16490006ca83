/** One way in which a language lists names. */
export interface ListStyle {
  join(items: readonly string[]): string;
  /** The text before, between and after so many items: one piece more than there are items. */
  piecesFor(count: number): string[];
}

export interface ListStyles {
  /** "A, B, and C": the style in which names are made. */
  primary: ListStyle;
  /** "A, B, C": only recognised. */
  secondary: ListStyle;
}

const ITEM = '\u{F8FF}';

function styleOf(locale: string, options: Intl.ListFormatOptions): ListStyle {
  const format = new Intl.ListFormat(locale, options);
  return {
    join: (items) => format.format(items),
    piecesFor: (count) => format.format(Array.from({ length: count }, () => ITEM)).split(ITEM),
  };
}

const known = new Map<string, ListStyles>();

export function listStylesOf(locale: string): ListStyles {
  const styles = known.get(locale) ?? {
    primary: styleOf(locale, { type: 'conjunction', style: 'long' }),
    secondary: styleOf(locale, { type: 'unit', style: 'short' }),
  };
  known.set(locale, styles);
  return styles;
}
