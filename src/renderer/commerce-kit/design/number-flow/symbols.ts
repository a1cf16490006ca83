export interface DigitSlot {
  kind: 'digit';
  key: string;
  digit: number;
  /** 0 for the units, 1 for the tens, -1 for the tenths. */
  place: number;
}

export interface SymbolSlot {
  kind: 'symbol';
  key: string;
  text: string;
}

export type Slot = DigitSlot | SymbolSlot;

/** Splits a formatted number so that each digit keeps its key while the number grows or shrinks. */
export function numberFlowSymbols(parts: readonly Intl.NumberFormatPart[]): Slot[] {
  const countOf = (type: string) => parts.filter((part) => part.type === type).length;
  const characters = (type: string) =>
    parts.filter((part) => part.type === type).flatMap(({ value }) => Array.from(value)).length;
  let integerPlace = characters('integer');
  let groupIndex = countOf('group');
  let fractionPlace = 0;
  const seen = new Map<string, number>();

  const place = (character: string, at: number): Slot => {
    const key = at >= 0 ? `int:${at}` : `frac:${at}`;
    return /^[0-9]$/.test(character)
      ? { kind: 'digit', key, digit: Number(character), place: at }
      : { kind: 'symbol', key: `${key}:${character}`, text: character };
  };
  return parts.flatMap(({ type, value }): Slot[] => {
    if (type === 'integer') return Array.from(value).map((character) => place(character, --integerPlace));
    if (type === 'fraction') return Array.from(value).map((character) => place(character, --fractionPlace));
    if (type === 'group') return [{ kind: 'symbol', key: `group:${--groupIndex}`, text: value }];
    const index = seen.get(type) ?? 0;
    seen.set(type, index + 1);
    return [{ kind: 'symbol', key: `${type}:${index}:${value}`, text: value }];
  });
}
