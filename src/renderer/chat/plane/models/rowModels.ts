import { structuralEquals } from '../../../../foundation/resources/structuralEquals.ts';
import { rowLeadingChromePx } from '../../entry-views/shell/rowMeasures.ts';
import { rowAdjacencyAt } from '../../rows/adjacency.ts';
import type { MessageAuthorAttribution } from '../../rows/authorship.ts';
import type { FoldResult } from '../../rows/rowModel.ts';
import { mainEntryOf, rowKeyOf, type TranscriptRow } from '../../rows/transcriptRow.ts';
import { findSplice } from '../../scroller/layout/positionIndex.ts';
import type { VirtualRowModel } from '../../scroller/layout/types.ts';
import type { UnreadLine } from '../../entry-views/unread/heldBoundary.ts';
import type { RememberedHeights } from '../estimates/geometryMemory.ts';
import type { RowEstimator } from '../estimates/transcriptEstimator.ts';
import { rowCacheKey, rowIdentityOf, streamingLengthOf } from './rowKeys.ts';
import { rowPartsOf } from './rowParts.ts';

/** What a row's view draws. It stays the same object for as long as that does, whatever becomes of the estimate. */
export interface RowView {
  /** The row between its neighbours. */
  rows: readonly TranscriptRow[];
  index: number;
  isLeaving: boolean;
  leadingChromePx: number;
}

export interface TranscriptRowModel extends VirtualRowModel {
  row: TranscriptRow;
  view: RowView;
  bodyPx: number;
  /** The length of the streaming entry when it was last estimated. */
  estimatedAtLength: number | null;
}

export interface PresentationOptions {
  estimate: RowEstimator;
  remembered: RememberedHeights;
  viewer: MessageAuthorAttribution | undefined;
  unreadLine: Pick<UnreadLine, 'boundaryAt' | 'isLeaving'> | null;
  /** The first row's space changes when older ones land above it, so the reader's place isn't tied to it. */
  hasOlder: boolean;
}

const samePresentationOptions = (a: PresentationOptions, b: PresentationOptions) =>
  a.estimate === b.estimate &&
  a.remembered === b.remembered &&
  structuralEquals(a.viewer, b.viewer) &&
  structuralEquals(a.unreadLine, b.unreadLine) &&
  a.hasOlder === b.hasOlder;

export const baseSignatureOf = ({ row, view }: Pick<TranscriptRowModel, 'row' | 'view'>): string =>
  `${view.leadingChromePx}||${rowCacheKey(row)}`;

export interface RowModels {
  /** Safe in a render. Only the changed rows and their neighbours are looked at; the others keep their models. */
  project(fold: FoldResult, options: PresentationOptions): readonly TranscriptRowModel[];
  /** Gives the row a new revision, so that it is measured afresh. */
  revise(rowId: string): void;
}

export function createRowModels(): RowModels {
  let rows: readonly TranscriptRow[] = [];
  let models: readonly TranscriptRowModel[] = [];
  let lastOptions: PresentationOptions | undefined;
  /** A row that went and comes back must not start below the revision that the engine knows it by. */
  let firstRevision = 0;

  function windowOf(fold: FoldResult, hasSameOptions: boolean) {
    if (!hasSameOptions) return { from: 0, previousTo: rows.length, to: fold.rows.length };
    if (fold.rows === rows) return null;
    const { from, previousTo, to } =
      fold.previousRows === rows ? fold.changed : changeBetween(rows, fold.rows);
    const below = previousTo < rows.length ? 1 : 0;
    return { from: Math.max(0, from - 1), previousTo: previousTo + below, to: to + below };
  }

  return {
    revise(rowId) {
      const index = models.findLastIndex((model) => model.rowId === rowId);
      const model = models[index];
      if (model) models = models.with(index, { ...model, revision: model.revision + 1 });
    },
    project(fold, options) {
      const hasSameOptions = lastOptions !== undefined && samePresentationOptions(lastOptions, options);
      const window = windowOf(fold, hasSameOptions);
      if (!window) return models;
      const replaced = new Map(
        models.slice(window.from, window.previousTo).map((model) => [model.rowId, model]),
      );
      const built = fold.rows.slice(window.from, window.to).map((row, step) => {
        const rowId = rowKeyOf(row);
        const old = replaced.get(rowId);
        replaced.delete(rowId);
        const view = viewAt(fold.rows, window.from + step, old?.view, options);
        // Each word makes all runs of its answer anew, and the finished ones need no new estimate.
        if (hasSameOptions && view === old?.view) return old;
        const model = modelOf(row, view, old, options, old ? old.revision + 1 : firstRevision);
        return old && isSameModel(old, model) ? old : model;
      });
      for (const { revision } of replaced.values()) firstRevision = Math.max(firstRevision, revision + 1);
      [rows, lastOptions] = [fold.rows, options];
      models = models.slice(0, window.from).concat(built, models.slice(window.previousTo));
      return models;
    },
  };
}

function changeBetween(previous: readonly TranscriptRow[], next: readonly TranscriptRow[]) {
  const { at, removedCount, insertedCount } = findSplice(previous, next);
  return { from: at, previousTo: at + removedCount, to: at + insertedCount };
}

const isSameModel = (old: TranscriptRowModel, model: TranscriptRowModel) =>
  old.view === model.view &&
  old.bodyPx === model.bodyPx &&
  old.identity.anchorable === model.identity.anchorable &&
  old.identity.collapseStableKey === model.identity.collapseStableKey;

function viewAt(
  rows: readonly TranscriptRow[],
  index: number,
  old: RowView | undefined,
  options: PresentationOptions,
): RowView {
  const row = rows[index]!;
  const from = Math.max(0, index - 1);
  const fresh: RowView = {
    rows: rows.slice(from, index + 2),
    index: index - from,
    isLeaving: row.kind === 'unread-divider' && options.unreadLine?.isLeaving === true,
    leadingChromePx: rowLeadingChromePx(rows, index, options.viewer),
  };
  return old && drawsAlike(old, fresh, options.viewer) ? old : fresh;
}

function modelOf(
  row: TranscriptRow,
  view: RowView,
  old: TranscriptRowModel | undefined,
  options: PresentationOptions,
  revision: number,
): TranscriptRowModel {
  const length = isGrowing(row) ? streamingLengthOf(mainEntryOf(row)) : null;
  // A growing row on screen is measured anyway. Estimating it at each doubling keeps the whole work linear.
  const keepsEstimate =
    length !== null && old?.estimatedAtLength != null && length < 2 * old.estimatedAtLength;
  const bodyPx = keepsEstimate ? old.bodyPx : bodyHeightOf(row, view, options);
  const identity = rowIdentityOf(row, options.unreadLine?.boundaryAt ?? null);
  return {
    rowId: identity.stableIdentity,
    kind: row.kind,
    revision,
    parts: rowPartsOf(row, { bodyPx, isStreaming: length !== null, isLeaving: view.isLeaving }),
    presentation: 'content',
    identity: view.index === 0 && options.hasOlder ? { ...identity, anchorable: false } : identity,
    row,
    view,
    bodyPx,
    estimatedAtLength: keepsEstimate ? old.estimatedAtLength : length,
  };
}

const isGrowing = (row: TranscriptRow | undefined) => streamingLengthOf(mainEntryOf(row)) !== null;

function bodyHeightOf(
  row: TranscriptRow,
  view: RowView,
  { estimate, remembered }: PresentationOptions,
): number {
  const known = remembered.size > 0 ? remembered.get(baseSignatureOf({ row, view })) : undefined;
  return known?.committedPx ?? estimate(row) + view.leadingChromePx;
}

/** Neither a neighbour that only grows nor a finished run of a growing answer is a reason to draw a row again. */
function drawsAlike(old: RowView, next: RowView, attribution: MessageAuthorAttribution | undefined): boolean {
  if (old.index !== next.index || old.rows.length !== next.rows.length) return false;
  if (old.isLeaving !== next.isLeaving || old.leadingChromePx !== next.leadingChromePx) return false;
  if (old.rows.every((row, index) => row === next.rows[index])) return true;
  const isAlike = (row: TranscriptRow, index: number) => {
    const other = next.rows[index]!;
    if (row === other) return true;
    if (!isGrowing(row) || !isGrowing(other) || rowKeyOf(row) !== rowKeyOf(other)) return false;
    return index !== old.index || isSameFinishedRun(row, other);
  };
  const adjacencyOf = ({ rows, index }: RowView) => rowAdjacencyAt(rows, index, false, { attribution });
  return old.rows.every(isAlike) && structuralEquals(adjacencyOf(old), adjacencyOf(next));
}

const isSameFinishedRun = (row: TranscriptRow, other: TranscriptRow) =>
  row.kind === 'text-run' &&
  other.kind === 'text-run' &&
  !row.run.isLast &&
  structuralEquals(row.run, other.run);
