/**
 * Folds all entries, or only the stretch that changed.
 *
 * A seam is an entry after which the fold's state follows from that entry alone, and across which no group
 * reaches. Folding anew from the seam before a change to the seam after it therefore gives the rows of a full
 * fold, as long as the entries' links hold, no key in the stretch has a twin, and the divider stays on its side.
 */
import { isHiddenEntry } from '../../../card-formats/hiddenEntries.ts';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { isAgentComm } from './agentComms.ts';
import { classifyRowCards, createWaitingLookup } from './classifyCards.ts';
import { attachmentKeyOf, entryTimestampOf, isCloudAgentLaunch, isRoutineEvent } from './entryTraits.ts';
import type { FoldOptions } from './foldOptions.ts';
import { createFoldState, type FoldContext, type FoldState, foldOne, isShownElsewhere } from './foldStep.ts';
import { groupAgentComms, groupAttachments, groupCloudAgentRuns, groupRoutineEvents } from './groupRows.ts';
import type { TranscriptRow } from './transcriptRow.ts';

/** What stood from `from` up to `previousTo` now reaches up to `to`. The ends are exclusive. */
export interface ChangedWindow {
  from: number;
  previousTo: number;
  to: number;
}

/** The rows that take the place of the previous ones from `from` up to `previousTo`. */
export interface RowSplice {
  from: number;
  previousTo: number;
  rows: readonly TranscriptRow[];
}

export interface FoldedRows {
  rows: readonly TranscriptRow[];
  /** -1 without a divider. */
  dividerIndex: number;
}

export function foldAllEntries(context: FoldContext): readonly TranscriptRow[] {
  const state = createFoldState(context.options.precedingTimestampMs);
  for (const entry of context.ordered) foldOne(state, entry, context);
  return finishRows(state, context.options);
}

/** For entries appended, prepended, edited or removed. Null when it takes a full fold. */
export function foldChangedEntries(
  context: FoldContext,
  previous: FoldedRows,
  changed: ChangedWindow,
  hasTwin: (entry: TranscriptEntry) => boolean,
): RowSplice | null {
  const { ordered, options } = context;
  const seamFrom = (start: number, step: number) => {
    let index = start;
    while (ordered[index] && !isSeam(ordered[index]!, context)) index += step;
    return index;
  };
  const [headIndex, tailIndex] = [seamFrom(changed.from - 1, -1), seamFrom(changed.to, 1)];
  const [headSeam, tailSeam] = [ordered[headIndex], ordered[tailIndex]];
  const stretch = ordered.slice(headIndex + 1, tailIndex + 1);
  if (stretch.some(hasTwin) || (headSeam && hasTwin(headSeam))) return null;

  const { rows, dividerIndex } = previous;
  const from = headSeam ? rows.findLastIndex((row) => shows(row, headSeam)) + 1 : 0;
  const previousTo = tailSeam ? endOfRowsOf(tailSeam, rows, from) : rows.length;
  const wasDividerBefore = (index: number) => dividerIndex !== -1 && dividerIndex < index;

  const state = createFoldState(headSeam ? entryTimestampOf(headSeam) : options.precedingTimestampMs);
  state.hasEmittedEntryRow = headSeam !== undefined;
  state.isUnreadDividerPlaced = wasDividerBefore(from);
  for (const entry of stretch) foldOne(state, entry, context);
  if (tailSeam && state.isUnreadDividerPlaced !== wasDividerBefore(previousTo)) return null;
  return { from, previousTo, rows: finishRows(state, options) };
}

function finishRows({ rows }: FoldState, options: FoldOptions): readonly TranscriptRow[] {
  const grouped = groupAttachments(groupAgentComms(groupRoutineEvents(rows)));
  return classifyRowCards(
    options.groupsCloudAgentRuns ? groupCloudAgentRuns(grouped) : grouped,
    createWaitingLookup(options.groupChatViewer),
  );
}

const isSeam = (entry: TranscriptEntry, context: FoldContext) =>
  entryTimestampOf(entry) !== null &&
  !isHiddenEntry(entry) &&
  !isShownElsewhere(entry, context) &&
  !isRoutineEvent(entry) &&
  !isAgentComm(entry) &&
  !isCloudAgentLaunch(entry) &&
  attachmentKeyOf(entry) === null;

const shows = (row: TranscriptRow, entry: TranscriptEntry) => 'entry' in row && row.entry === entry;

function endOfRowsOf(entry: TranscriptEntry, rows: readonly TranscriptRow[], start: number): number {
  let index = start;
  while (rows[index] && !shows(rows[index]!, entry)) index++;
  while (rows[index] && shows(rows[index]!, entry)) index++;
  return index;
}
