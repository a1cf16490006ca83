import { sumOf } from '../../../../foundation/sumOf.ts';
import { proseMeasures } from '../proseMeasures.ts';

export interface ColumnMeasure {
  /** The least width that the column may take. */
  floorPx: number;
  /** The width at which its widest cell fits. */
  needPx: number;
}

export interface TableSizing {
  /** One for each column; they add up to 1. */
  shares: number[];
  minWidthPx: number;
  /** The width at which every column gets its need. */
  fitWidthPx: number;
}

const LEAST_PX_PER_COLUMN = 120;
const FIRST_COLUMN_CAP = 0.4;
/** What a row keeps free beside a table that is wider than the message column. */
export const TABLE_ROW_MARGIN_PX = 82;

/** Divides an amount by weights, or in equal parts where nothing has weight. */
function divide(amount: number, weights: readonly number[]): number[] {
  const total = sumOf(weights);
  return weights.map((weight) => (total > 0 ? (amount * weight) / total : amount / weights.length));
}

export function tableColumnSizing(measures: readonly ColumnMeasure[]): TableSizing {
  const minWidthPx = Math.max(
    LEAST_PX_PER_COLUMN * measures.length,
    sumOf(measures.map(({ floorPx }) => floorPx)),
  );
  const [first, ...others] = measures;
  if (!first || others.length === 0)
    return {
      shares: measures.map(() => 1),
      minWidthPx,
      fitWidthPx: Math.max(minWidthPx, first?.needPx ?? 0),
    };

  const referencePx = Math.max(minWidthPx, proseMeasures.tableMaxWidthPx);
  const floors = others.map(({ floorPx }) => floorPx / minWidthPx);
  const needs = others.map(({ needPx }) => needPx);
  const firstStart = Math.min(
    Math.max(Math.min(first.needPx / referencePx, FIRST_COLUMN_CAP), first.floorPx / minWidthPx),
    1 - sumOf(floors),
  );

  const budget = Math.max(0, 1 - firstStart - sumOf(floors));
  const wishes = needs.map((needPx, index) => Math.max(0, needPx / referencePx - (floors[index] ?? 0)));
  const granted = divide(Math.min(budget, sumOf(wishes)), wishes);

  const rest = Math.max(0, budget - sumOf(granted));
  const [firstPart = 0] = divide(rest, [first.needPx, ...needs]);
  const firstExtra = Math.min(firstPart, Math.max(0, FIRST_COLUMN_CAP - firstStart));
  const extras = divide(rest - firstExtra, needs);

  const shares = [
    firstStart + firstExtra,
    ...floors.map((floor, index) => floor + (granted[index] ?? 0) + (extras[index] ?? 0)),
  ];
  const fits = measures.map(({ needPx }, index) => (needPx > 0 ? needPx / (shares[index] ?? 1) : 0));
  return { shares, minWidthPx, fitWidthPx: Math.max(minWidthPx, ...fits) };
}

/** The room that a sized table's card takes; `tableCard.css` says the same. The table itself is never narrower than `minWidthPx`, and scrolls in it. */
export const tableCardWidthPx = (sizing: TableSizing, messageColumnPx: number, rowWidthPx: number): number =>
  Number.isFinite(rowWidthPx)
    ? Math.max(messageColumnPx, Math.min(sizing.fitWidthPx, rowWidthPx - TABLE_ROW_MARGIN_PX))
    : messageColumnPx;
