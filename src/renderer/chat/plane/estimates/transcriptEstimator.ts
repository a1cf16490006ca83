import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { rowMeasures } from '../../entry-views/shell/rowMeasures.ts';
import { promptLineOf } from '../../rows/classifyCards.ts';
import type { ContentRun } from '../../rows/textRuns.ts';
import type { TranscriptRow } from '../../rows/transcriptRow.ts';
import {
  attachmentsHeight,
  messageHeight,
  proseHeight,
  questionHeight,
  reactionsHeight,
  routineLinesHeight,
  runHeight,
} from './entryHeights.ts';
import type { ProseMeasurer } from './proseMeasurer.ts';

/** The height of a row's content, without what stands above it. */
export type RowEstimator = (row: TranscriptRow) => number;

type BaseEstimator = (entry: TranscriptEntry) => number;
/** Null leaves the entry to the estimator below. */
type Refinement = (entry: TranscriptEntry) => number | null;

export type AnsweringMode = 'answering' | 'inert';

export interface EstimateSet {
  measuredTextHeight: Refinement;
  unanswerableTextHeight: Refinement;
  textRunHeight: (run: ContentRun) => number;
  byStaleWidgetIds: WeakMap<ReadonlySet<string>, WeakMap<BaseEstimator, RowEstimator>>;
}

/** Entries and runs are never edited, so what was found for one holds as long as it lives. */
function remembered<Key extends object, Value>(find: (key: Key) => Value): (key: Key) => Value {
  const known = new WeakMap<Key, { value: Value }>();
  return (key) => {
    let found = known.get(key);
    if (!found) known.set(key, (found = { value: find(key) }));
    return found.value;
  };
}

function createEstimateSets(prose: ProseMeasurer | null): Record<AnsweringMode, EstimateSet> {
  const textRunHeight = remembered((run: ContentRun) => runHeight(run, prose));
  const inert = remembered(
    (entry: TranscriptEntry) => messageHeight(entry, prose) ?? questionHeight(entry, prose),
  );
  const setWith = (measuredTextHeight: Refinement): EstimateSet => ({
    measuredTextHeight,
    unanswerableTextHeight: inert,
    textRunHeight,
    byStaleWidgetIds: new WeakMap(),
  });
  // LATER(questions): with the card, `widgetOptionsHeight` while it can be answered and `widgetCardHeight` otherwise.
  return { answering: setWith(inert), inert: setWith(inert) };
}

const withoutProse = createEstimateSets(null);
const byProse = remembered<ProseMeasurer, Record<AnsweringMode, EstimateSet>>(createEstimateSets);

export const estimateSetFor = (prose: ProseMeasurer | null, mode: AnsweringMode): EstimateSet =>
  (prose ? byProse(prose) : withoutProse)[mode];

// LATER(card-estimates): cards, superseded cards, hand-offs, documents and receipts refine the base, each with its option.
export interface EstimatorOptions {
  /** The same object while it is equal, or every row is estimated anew. */
  staleWidgetIds: ReadonlySet<string>;
  measuredProse: ProseMeasurer | null;
  canAnswerCards: boolean;
}

/** Equal arguments give the very same function. */
export function buildTranscriptEstimator(base: BaseEstimator, options: EstimatorOptions): RowEstimator {
  const { staleWidgetIds, measuredProse, canAnswerCards } = options;
  const set = estimateSetFor(measuredProse, canAnswerCards ? 'answering' : 'inert');
  const byBase = set.byStaleWidgetIds.get(staleWidgetIds) ?? new WeakMap<BaseEstimator, RowEstimator>();
  set.byStaleWidgetIds.set(staleWidgetIds, byBase);
  const estimator = byBase.get(base) ?? createRowEstimator(base, set, options);
  byBase.set(base, estimator);
  return estimator;
}

function createRowEstimator(base: BaseEstimator, set: EstimateSet, options: EstimatorOptions): RowEstimator {
  function entryHeight(entry: TranscriptEntry) {
    const refine = options.staleWidgetIds.has(entry.id) ? set.unanswerableTextHeight : set.measuredTextHeight;
    return (refine(entry) ?? base(entry)) + reactionsHeight(entry);
  }
  return (row) => {
    switch (row.kind) {
      case 'entry':
        return entryHeight(row.entry);
      case 'widget-prompt':
        return proseHeight(promptLineOf(row.entry) ?? '', options.measuredProse);
      case 'text-run':
        return set.textRunHeight(row.run) + (row.run.isLast ? reactionsHeight(row.entry) : 0);
      case 'attachment-group':
        return attachmentsHeight(row.entries.length);
      case 'cloud-agent-group':
        return row.entries.reduce((px, entry) => px + base(entry), 0);
      case 'agent-comm-group':
        return rowMeasures.systemLinePx;
      case 'routine-event-group':
        return routineLinesHeight(row.outcomes);
      case 'timestamp':
        return rowMeasures.timestampRowPx;
      case 'unread-divider':
        return rowMeasures.unreadDividerPx;
    }
  };
}
