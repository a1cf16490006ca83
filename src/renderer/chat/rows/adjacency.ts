import { cardListOf } from '../../../card-formats/entryCards.ts';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { canvasIdOf } from '../../client/entries/pageLinks.ts';
import { widgetQuestionState } from '../../client/entries/widgetState.ts';
import { isAgentComm } from './agentComms.ts';
import { authorKeyOf, isOwnEntry, type MessageAuthorAttribution, showsAuthorName } from './authorship.ts';
import { promptLineOf, runRowKeyOf } from './classifyCards.ts';
import { entryTextOf, hasReactions, payloadListOf, roleClassOf } from './entryTraits.ts';
import { isStandaloneEmoji } from './standaloneEmoji.ts';
import { mainEntryOf, type TranscriptRow } from './transcriptRow.ts';

/** How a row sits among its neighbours. */
export interface RowAdjacency {
  isContinuedFromPrev: boolean;
  isContinuedToNext: boolean;
  isGroupStart: boolean;
  isRunStart: boolean;
  isGroupEnd: boolean;
  isEntryStart: boolean;
}

export interface AdjacencyOptions {
  isIndicatorSeamingBubble?: boolean;
  rendersPageWidgets?: boolean;
  attribution?: MessageAuthorAttribution;
}

export type RowGapKind = 'none' | 'author-name' | 'group-gap' | 'card-gap';

function isBubble(entry: TranscriptEntry | undefined, rendersPageWidgets: boolean): entry is TranscriptEntry {
  if (!entry || isAgentComm(entry)) return false;
  if (entry.kind === 'send-message') {
    if (entry.message.type === 'widget') return widgetQuestionState(entry).kind === 'question';
    if (entry.boxRequestId || cardListOf(entry)) return false;
    if (rendersPageWidgets && canvasIdOf(entry, 'target') !== null) return false;
  }
  const text = entryTextOf(entry);
  return text !== null && /\S/.test(text) && !isStandaloneEmoji(text);
}

/** A quote stands above the bubble; pictures, files and reactions stand below it. */
const joinsUp = (entry: TranscriptEntry | undefined, rendersPageWidgets: boolean) =>
  isBubble(entry, rendersPageWidgets) && !entry.replyTo;
const joinsDown = (entry: TranscriptEntry | undefined, rendersPageWidgets: boolean) =>
  isBubble(entry, rendersPageWidgets) &&
  !hasReactions(entry) &&
  payloadListOf(entry, 'images').length + payloadListOf(entry, 'attachments').length === 0;

const startsGroup = (
  entry: TranscriptEntry,
  previous: TranscriptEntry | undefined,
  viewer?: MessageAuthorAttribution,
) => authorKeyOf(entry, viewer) !== authorKeyOf(previous, viewer);

export function rowAdjacencyOf(
  entry: TranscriptEntry,
  previous: TranscriptEntry | undefined,
  next: TranscriptEntry | undefined,
  isAboveIndicator: boolean,
  { isIndicatorSeamingBubble = true, rendersPageWidgets = false, attribution }: AdjacencyOptions = {},
): RowAdjacency {
  const isGroupStart = startsGroup(entry, previous, attribution);
  const starts = { isGroupStart, isRunStart: isGroupStart, isEntryStart: entry !== previous };
  const role = roleClassOf(entry);
  if (role === 'other')
    return {
      ...starts,
      isContinuedFromPrev: false,
      isContinuedToNext: false,
      isGroupEnd: entry.kind === 'voice-call',
    };

  const isNextSameAuthor = authorKeyOf(next, attribution) === authorKeyOf(entry, attribution);
  // The indicator is the Bot's, so it carries on the Bot's group and nobody else's.
  const leadsToIndicator = isAboveIndicator && role === 'assistant';
  return {
    ...starts,
    isContinuedFromPrev:
      !isGroupStart && joinsUp(entry, rendersPageWidgets) && joinsDown(previous, rendersPageWidgets),
    isContinuedToNext:
      joinsDown(entry, rendersPageWidgets) &&
      ((isNextSameAuthor && joinsUp(next, rendersPageWidgets)) ||
        (leadsToIndicator && isIndicatorSeamingBubble)),
    isGroupEnd: !isNextSameAuthor && !leadsToIndicator,
  };
}

/** The adjacency of a row among rows. Null for a timestamp or divider, which also part their neighbours. */
export function rowAdjacencyAt(
  rows: readonly TranscriptRow[],
  index: number,
  isAboveIndicator = false,
  options: AdjacencyOptions = {},
): RowAdjacency | null {
  const entry = mainEntryOf(rows[index]);
  if (!entry) return null;
  return rowAdjacencyOf(
    entry,
    mainEntryOf(rows[index - 1]),
    mainEntryOf(rows[index + 1]),
    isAboveIndicator,
    options,
  );
}

const isCardLike = (row: TranscriptRow | undefined) =>
  row?.kind === 'text-run' ? row.run.kind !== 'prose' : row !== undefined && 'isElevatedCard' in row;

/** Below somebody else's name, an answer without one would pass for their words. */
const isNamed = (
  entry: TranscriptEntry,
  previous: TranscriptEntry | undefined,
  viewer?: MessageAuthorAttribution,
) =>
  showsAuthorName(entry, viewer) ||
  (roleClassOf(entry) === 'assistant' && previous !== undefined && showsAuthorName(previous, viewer));

export function rowGapKind(
  rows: readonly TranscriptRow[],
  index: number,
  attribution?: MessageAuthorAttribution,
): RowGapKind {
  const [previousRow, row] = [rows[index - 1], rows[index]];
  if (!row || !('entry' in row || row.kind === 'cloud-agent-group')) return 'none';
  const entry = mainEntryOf(row);
  if (!entry || isAgentComm(entry)) return 'none';
  const previous = mainEntryOf(previousRow);
  const isGroupStart = startsGroup(entry, previous, attribution);
  if (isGroupStart && isNamed(entry, previous, attribution)) return 'author-name';
  // Lines of the system bring their own spacing.
  if (isGroupStart || row.precedingBreakEntry) return roleClassOf(entry) === 'other' ? 'none' : 'group-gap';
  return isCardLike(row) || isCardLike(previousRow) ? 'card-gap' : 'none';
}

/** The files of a prompt stand above its text, and show the quote for both. */
export function isQuotedAbove(rows: readonly TranscriptRow[], index: number): boolean {
  const [above, entry] = [mainEntryOf(rows[index - 1]), mainEntryOf(rows[index])];
  if (above?.kind !== 'user-attachment') return false;
  return above.replyTo === entry?.replyTo && above.clientNonce === entry?.clientNonce;
}

export function rowPresentation(
  row: TranscriptRow,
  attribution?: MessageAuthorAttribution,
  allowsReplyQuotes = true,
): { role: 'user' | null; rendersReplyQuote: boolean } {
  const entry = mainEntryOf(row);
  if (!entry || roleClassOf(entry) === 'other') return { role: null, rendersReplyQuote: false };
  return {
    role: isOwnEntry(entry, attribution) ? 'user' : null,
    rendersReplyQuote:
      Boolean(entry.replyTo) && ('entries' in row || (allowsReplyQuotes && isFirstRowOfEntry(row))),
  };
}

export function isFirstRowOfEntry(row: TranscriptRow): boolean {
  if (row.kind === 'text-run') return row.id === runRowKeyOf(row.entry, 0);
  if (row.kind !== 'entry' || row.entry.kind !== 'send-message') return true;
  return !row.isElevatedCard || promptLineOf(row.entry) === null;
}
