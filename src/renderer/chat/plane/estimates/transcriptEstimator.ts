import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { type CardFacts, NO_CARD_FACTS } from '../../cards/message/cardFacts.ts';
import { launchGroupHeight } from '../../cloud-agents/launchHeights.ts';
import { rowMeasures } from '../../entry-views/shell/rowMeasures.ts';
import { promptLineOf } from '../../rows/classifyCards.ts';
import type { ContentRun } from '../../rows/textRuns.ts';
import type { TranscriptRow } from '../../rows/transcriptRow.ts';
import { calendarEventCardHeight } from './cards/calendarEventHeight.ts';
import { messageCardsHeight } from './cards/messageCardsHeight.ts';
import {
  attachmentRowHeight,
  messageHeight,
  proseHeight,
  questionHeight,
  reactionsHeight,
  routineLinesHeight,
  runHeight,
  withAttached,
} from './entryHeights.ts';
import type { ProseMeasurer } from './proseMeasurer.ts';
import { approvalStackHeight } from './requests/approvalHeights.ts';
import { DRAFT_PAGER_PX, draftCardHeight } from './requests/draftCardHeight.ts';
import { requestCardHeight } from './requests/requestCardHeight.ts';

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
  byStaleWidgetIds: WeakMap<ReadonlySet<string>, WeakMap<BaseEstimator, WeakMap<CardFacts, RowEstimator>>>;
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
  const refinement = (canAnswer: boolean) =>
    remembered(
      (entry: TranscriptEntry) =>
        messageHeight(entry, prose) ??
        questionHeight(entry, prose, canAnswer) ??
        draftCardHeight(entry, prose ?? undefined) ??
        requestCardHeight(entry),
    );
  const inert = refinement(false);
  const setWith = (measuredTextHeight: Refinement): EstimateSet => ({
    measuredTextHeight,
    unanswerableTextHeight: inert,
    textRunHeight,
    byStaleWidgetIds: new WeakMap(),
  });
  return { answering: setWith(refinement(true)), inert: setWith(inert) };
}

const withoutProse = createEstimateSets(null);
const byProse = remembered<ProseMeasurer, Record<AnsweringMode, EstimateSet>>(createEstimateSets);

const estimateSetFor = (prose: ProseMeasurer | null, mode: AnsweringMode): EstimateSet =>
  (prose ? byProse(prose) : withoutProse)[mode];

export interface EstimatorOptions {
  /** The same object while it is equal, or every row is estimated anew. */
  staleWidgetIds: ReadonlySet<string>;
  measuredProse: ProseMeasurer | null;
  canAnswerCards: boolean;
  /** Like `staleWidgetIds`, the same object while it is equal. */
  cardFacts?: CardFacts;
}

/** Equal arguments give the very same function. */
export function buildTranscriptEstimator(base: BaseEstimator, options: EstimatorOptions): RowEstimator {
  const { staleWidgetIds, measuredProse, canAnswerCards, cardFacts = NO_CARD_FACTS } = options;
  const set = estimateSetFor(measuredProse, canAnswerCards ? 'answering' : 'inert');
  const byBase = set.byStaleWidgetIds.get(staleWidgetIds) ?? new WeakMap();
  set.byStaleWidgetIds.set(staleWidgetIds, byBase);
  const byFacts: WeakMap<CardFacts, RowEstimator> = byBase.get(base) ?? new WeakMap();
  byBase.set(base, byFacts);
  const estimator = byFacts.get(cardFacts) ?? createRowEstimator(base, set, { ...options, cardFacts });
  byFacts.set(cardFacts, estimator);
  return estimator;
}

function createRowEstimator(
  base: BaseEstimator,
  set: EstimateSet,
  options: EstimatorOptions & { cardFacts: CardFacts },
): RowEstimator {
  const cardsHeight = remembered(
    (entry: TranscriptEntry) => messageCardsHeight(entry, options) ?? calendarEventCardHeight(entry),
  );
  function entryHeight(entry: TranscriptEntry) {
    const refine = options.staleWidgetIds.has(entry.id) ? set.unanswerableTextHeight : set.measuredTextHeight;
    return (cardsHeight(entry) ?? refine(entry) ?? base(entry)) + reactionsHeight(entry);
  }
  return (row) => {
    switch (row.kind) {
      case 'entry':
        if (row.autoReviewStack) return approvalStackHeight(row.autoReviewStack);
        return (row.draftStack ? DRAFT_PAGER_PX : 0) + entryHeight(row.entry);
      case 'widget-prompt':
        return proseHeight(promptLineOf(row.entry) ?? '', options.measuredProse);
      case 'text-run': {
        const { entry, run } = row;
        const textPx = set.textRunHeight(run);
        return run.isLast ? withAttached(entry, run.text, textPx) + reactionsHeight(entry) : textPx;
      }
      case 'attachment-group':
        return attachmentRowHeight(row.entries) + (row.entries[0] ? reactionsHeight(row.entries[0]) : 0);
      case 'cloud-agent-group':
        return launchGroupHeight(row.entries.length);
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
