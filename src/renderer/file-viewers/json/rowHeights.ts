import { type JsonRow, ROOT_ID } from './flatten.ts';

// Heights are whole device pixels. A row whose text surely fits on one line has the height of the root's row, which
// is always measured. Any other row is measured before its height is relied on.

export interface LineMetrics {
  /** The width that a row at the top level has for its text, in logical pixels. */
  widthPx: number;
  lineUnits: number;
  /** The width of one character, in logical pixels. */
  advancePx: number;
}

export interface RowMeasurement {
  devicePixelRatio: number;
  /** By row id. */
  layoutUnits: ReadonlyMap<string, number>;
  /** Whether the rows were drawn only to be measured. */
  isStaged: boolean;
  line: LineMetrics | null;
}

export interface RowHeights {
  /** Grows when all that was measured is thrown away. */
  generation: number;
  devicePixelRatio: number;
  /** The height of a row of one line. */
  estimateUnits: number;
  line: LineMetrics | null;
  measuredUnits: ReadonlyMap<string, number>;
  /** Heights from before the last reset, until they are measured again. */
  provisionalUnits: ReadonlyMap<string, number>;
}

const LINE_PX = 24;

export const startingRowHeights = (devicePixelRatio: number): RowHeights => ({
  generation: 0,
  devicePixelRatio,
  estimateUnits: Math.round(LINE_PX * devicePixelRatio),
  line: null,
  measuredUnits: new Map(),
  provisionalUnits: new Map(),
});

const isSameLine = (one: LineMetrics | null, other: LineMetrics | null) =>
  one === other ||
  (one?.widthPx === other?.widthPx &&
    one?.lineUnits === other?.lineUnits &&
    one?.advancePx === other?.advancePx);

/** The same object when the measurement says nothing new. */
export function foldRowMeasurement(state: RowHeights, measurement: RowMeasurement): RowHeights {
  const { devicePixelRatio, layoutUnits, isStaged } = measurement;
  const rootUnits = layoutUnits.get(ROOT_ID);
  const line = measurement.line && measurement.line.widthPx > 0 ? measurement.line : state.line;
  const scale = devicePixelRatio / state.devicePixelRatio;
  const isReset =
    scale !== 1 ||
    (rootUnits !== undefined && rootUnits !== state.estimateUnits) ||
    !isSameLine(line, state.line);
  const estimateUnits = rootUnits ?? Math.round(state.estimateUnits * scale);

  const measuredUnits = new Map(isReset ? [] : state.measuredUnits);
  const provisionalUnits = isReset
    ? new Map(
        [...state.provisionalUnits, ...state.measuredUnits].map(([id, units]) => [
          id,
          Math.round(units * scale),
        ]),
      )
    : state.provisionalUnits;
  let hasChanged = isReset;
  for (const [id, units] of layoutUnits) {
    const isUnknown = isStaged || id === ROOT_ID || provisionalUnits.has(id);
    const known = measuredUnits.get(id) ?? (isUnknown ? undefined : estimateUnits);
    if (units === known) continue;
    measuredUnits.set(id, units);
    hasChanged = true;
  }
  if (!hasChanged) return state;
  return {
    generation: state.generation + (isReset ? 1 : 0),
    devicePixelRatio,
    estimateUnits,
    line,
    measuredUnits,
    provisionalUnits,
  };
}

/** How much further each level is indented. */
export const INDENT_PX = 20;
/** The width that a row needs beside its text. */
const ROW_PADDING_PX = 28;

/** Letters beyond these may come from another font, and so be wider or taller. */
const isPlainLine = (text: string) => /^[ -~]*$/.test(text);

export interface RowLayout {
  /** By row index. */
  layoutUnits: readonly number[];
  /** Rows whose height isn't certain, in rising order. */
  pendingIndexes: readonly number[];
}

/** `texts` holds what each row says, or null where that surely takes several lines. */
export function estimateRowLayout(
  rows: readonly JsonRow[],
  texts: readonly (string | null)[],
  heights: RowHeights,
  hasNoPending = false,
): RowLayout {
  const { line, estimateUnits, measuredUnits, provisionalUnits } = heights;
  const advancePx = line?.lineUnits === estimateUnits ? line.advancePx : null;
  const layoutUnits: number[] = [];
  const pendingIndexes: number[] = [];
  rows.forEach(({ id, depth }, index) => {
    const measured = measuredUnits.get(id);
    const text = texts[index];
    const roomPx = (line?.widthPx ?? 0) - depth * INDENT_PX - ROW_PADDING_PX;
    const fits =
      advancePx !== null &&
      typeof text === 'string' &&
      (text.length + 1) * advancePx <= roomPx &&
      isPlainLine(text);
    if (measured === undefined && !fits) pendingIndexes.push(index);
    layoutUnits.push(measured ?? (fits ? estimateUnits : (provisionalUnits.get(id) ?? estimateUnits)));
  });
  if (!line || hasNoPending) return { layoutUnits, pendingIndexes: [] };
  return { layoutUnits, pendingIndexes: measuredUnits.has(ROOT_ID) ? pendingIndexes : [0] };
}

/** What one pass may measure beyond the view, in characters. */
const MEASURING_BUDGET = 20_000;
const weightOf = (text: string | null | undefined) => 40 + (text?.length ?? 2000);

/**
 * The rows in view, and with `extend` those nearest to it, as far as the budget goes. `candidates` are in rising order.
 */
export function chooseRowsToMeasure(
  candidates: readonly number[],
  texts: readonly (string | null)[],
  { start, end }: { start: number; end: number },
  extend: boolean,
): number[] {
  const isBase = (index: number) => index === 0 || (index >= start && index < end);
  const chosen = candidates.filter(isBase);
  if (!extend) return chosen;
  let upper = candidates.findIndex((index) => index >= end);
  if (upper === -1) upper = candidates.length;
  let lower = upper - 1;
  for (let budget = MEASURING_BUDGET; budget > 0; ) {
    while (lower >= 0 && isBase(candidates[lower]!)) lower--;
    const [below, above] = [candidates[lower], candidates[upper]];
    if (below === undefined && above === undefined) break;
    const takesLower = above === undefined || (below !== undefined && start - below < above + 1 - end);
    const taken = takesLower ? below! : above;
    if (takesLower) lower--;
    else upper++;
    chosen.push(taken);
    budget -= weightOf(texts[taken]);
  }
  return chosen.toSorted((one, other) => one - other);
}
