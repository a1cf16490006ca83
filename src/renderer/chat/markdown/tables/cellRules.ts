import type { CellContent, CellTone } from './tableLayout.ts';

export type ColumnAnalysis = { kind: 'numeric'; decimals: number } | { kind: 'text' };

/** With a point before the decimals, or with a comma as in "1.234,56". */
const numberPattern =
  /^[-+−~≈(]?[$€£¥₹]? ?[-+−]?(?:\d{1,3}(?:[.'’ ]?\d{3}){0,9},(?<afterComma>\d\d?|\d{4,12})|\d{1,3}(?:\.\d{3}){2,9}|\d[\d,'’ ]{0,30}(?:\.(?<afterPoint>\d{1,12}))?) ?(?<unit>[%$€£¥₹)]|[a-zµ°/]{1,4})?$/i;

const withoutEmphasis = (cell: string) => cell.replace(/^(\*{1,3}|_{1,3})([^*_]+)\1$/, '$2');
const isNoValue = (cell: string) => /^(?:|[-–—]|n\/a)$/i.test(withoutEmphasis(cell));
function readNumber(cell: string) {
  const { groups } = numberPattern.exec(withoutEmphasis(cell)) ?? {};
  return groups ? { decimals: groups.afterComma ?? groups.afterPoint ?? '', unit: groups.unit } : null;
}

export function analyseColumn(cells: readonly string[]): ColumnAnalysis {
  const numbers = cells.filter((cell) => !isNoValue(cell)).map(readNumber);
  if (numbers.length === 0 || numbers.includes(null)) return { kind: 'text' };
  const decimals = numbers.reduce((most, number) => Math.max(most, number?.decimals.length ?? 0), 0);
  return { kind: 'numeric', decimals };
}

/** "Price<br>in euros" has a second line. */
export function headerContentOf(cell: string): CellContent {
  const [label = '', ...more] = cell.split(/<br ?\/?>/i).map((line) => line.trim());
  return { kind: 'header', label, subline: more.join(' ') || null };
}

export const isSummaryRow = ([first = '']: readonly string[]): boolean =>
  /^(?:(?:grand |sub-?)?totals?|sum|average|overall):?$/i.test(withoutEmphasis(first));

export const summaryContentOf = (cell: string): CellContent => ({
  kind: 'summaryLabel',
  label: withoutEmphasis(cell).replace(/:$/, ''),
});

export function valueContentOf(markdown: string, column: ColumnAnalysis): CellContent {
  const number = column.kind === 'numeric' ? readNumber(markdown) : null;
  if (column.kind !== 'numeric' || !number) return { kind: 'value', markdown };
  const { decimals, unit } = number;
  const missing = column.decimals - decimals.length;
  if (unit !== undefined || missing <= 0) return { kind: 'value', markdown };
  return { kind: 'value', markdown, pad: { text: (decimals ? '' : '.') + '0'.repeat(missing) } };
}

/** A percentage with a sign tells of a change. */
export function toneOf(cell: string, isSummaryLabel: boolean): CellTone {
  if (isSummaryLabel || (cell !== '' && isNoValue(cell))) return 'muted';
  const sign = /^([-+−])\d[\d.,]* ?%$/.exec(withoutEmphasis(cell))?.[1];
  if (sign === undefined) return 'default';
  return sign === '+' ? 'positive' : 'negative';
}
