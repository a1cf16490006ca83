import { isHiddenEntry } from '../../../card-formats/hiddenEntries.ts';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { entryKeyOf } from '../../client/entries/entryKey.ts';
import { agentExchangeOf, isAgentComm, isCloudAgent } from './agentComms.ts';
import type { EntryLinks, LinkOptions } from './entryLinks.ts';
import { entryTimestampOf, isCloudAgentLaunch, isSentAs } from './entryTraits.ts';
import type { FoldOptions } from './foldOptions.ts';
import { formatTranscriptTimestamp, hasPause } from './timestamps.ts';
import type { EntryRow, TranscriptRow } from './transcriptRow.ts';
import { isUnread, UNREAD_DIVIDER_ID } from './unreadDivider.ts';

export interface FoldContext {
  /** The entries in the order in which they show. */
  ordered: readonly TranscriptEntry[];
  options: FoldOptions;
  links: EntryLinks;
}

/** Lives for one pass over a stretch of entries. */
export interface FoldState {
  rows: TranscriptRow[];
  seenRowKeys: Set<string>;
  previousTimestampMs: number | null;
  isInTimedAgentCommRun: boolean;
  pendingBreakEntry: TranscriptEntry | null;
  hasEmittedEntryRow: boolean;
  isUnreadDividerPlaced: boolean;
}

export const createFoldState = (previousTimestampMs: number | null = null): FoldState => ({
  rows: [],
  seenRowKeys: new Set(),
  previousTimestampMs,
  isInTimedAgentCommRun: false,
  pendingBreakEntry: null,
  hasEmittedEntryRow: false,
  isUnreadDividerPlaced: false,
});

/** Adds the entry's row, if it gets one, and the divider and timestamp that go before it. */
export function foldOne(state: FoldState, entry: TranscriptEntry, context: FoldContext): void {
  if (isHiddenEntry(entry)) {
    // What the Bot says after a tool call doesn't join what it said before.
    if (state.hasEmittedEntryRow && entry.kind === 'tool-call') state.pendingBreakEntry = entry;
    return;
  }
  const key = entryKeyOf(entry);
  if (isShownElsewhere(entry, context) || state.seenRowKeys.has(key)) return;
  state.seenRowKeys.add(key);

  if (!state.isUnreadDividerPlaced && isUnread(entry, context.options)) {
    state.rows.push({ kind: 'unread-divider', id: UNREAD_DIVIDER_ID });
    state.isUnreadDividerPlaced = true;
  }
  foldTimestamp(state, entry, context.options);

  const row: EntryRow = { kind: 'entry', entry };
  const { membersByHost, draftMembersByHost } = context.links.autoReviewStacks;
  if (state.pendingBreakEntry) row.precedingBreakEntry = state.pendingBreakEntry;
  if (membersByHost.has(entry.id)) row.autoReviewStack = membersByHost.get(entry.id);
  if (draftMembersByHost.has(entry.id)) row.draftStack = draftMembersByHost.get(entry.id);
  state.rows.push(row);
  state.pendingBreakEntry = null;
  state.hasEmittedEntryRow = true;
}

export function isShownElsewhere(
  entry: TranscriptEntry,
  { options, links }: { options: LinkOptions; links: EntryLinks },
): boolean {
  const exchanged = links.exchangedCloudAgentIds;
  switch (entry.kind) {
    case 'message':
      return (
        links.hiddenOrderReplies.has(entry.id) ||
        (exchanged === null && isCloudAgent(agentExchangeOf(entry)?.peer))
      );
    case 'mcp-app':
      return !options.rendersMcpApps || links.supersededMcpApps.has(entry.id);
    case 'send-message':
      if (exchanged && isCloudAgentLaunch(entry))
        return options.holdsCloudAgentCards === true || exchanged.has(String(entry.message.bcId));
      return (
        links.pageLinksShownAsWidgets.has(entry.id) ||
        links.repeatedAsks.has(entry.id) ||
        links.autoReviewStacks.hiddenEntryIds.has(entry.id)
      );
    default:
      return false;
  }
}

/** A run of messages between agents becomes one row, so it gets one timestamp at most, in front of it. */
function foldTimestamp(state: FoldState, entry: TranscriptEntry, { translate, today }: FoldOptions): void {
  const timestampMs = entryTimestampOf(entry);
  const isComm = isAgentComm(entry);
  if (timestampMs !== null && !(isComm && state.isInTimedAgentCommRun)) {
    if (isSentAs(entry, 'phone-call') || hasPause(state.previousTimestampMs, timestampMs)) {
      const label = formatTranscriptTimestamp(translate, timestampMs, today);
      const at = isComm ? agentCommRunStartOf(state.rows) : state.rows.length;
      state.rows.splice(at, 0, {
        kind: 'timestamp',
        id: `${entryKeyOf(entry)}:timestamp`,
        label,
        timestampMs,
      });
    }
    state.previousTimestampMs = timestampMs;
  }
  state.isInTimedAgentCommRun = isComm && (state.isInTimedAgentCommRun || timestampMs !== null);
}

function agentCommRunStartOf(rows: readonly TranscriptRow[]): number {
  let start = rows.length;
  for (let index = start - 1; index >= 0; index--) {
    const row = rows[index]!;
    if (row.kind === 'entry' && isAgentComm(row.entry)) start = index;
    else if (row.kind !== 'unread-divider') break;
  }
  return start;
}
