import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { ReadUpTo } from '../../client/transcript/snapshot.ts';
import { entryTimestampOf, roleClassOf } from './entryTraits.ts';
import type { FoldOptions } from './foldOptions.ts';
import { entriesOfRow, type TranscriptRow } from './transcriptRow.ts';

export const UNREAD_DIVIDER_ID = 'unread-divider';

export interface UnreadDividerInfo {
  rowId: string;
  rowIndex: number;
  boundaryAt: number;
  /** Null when it can't be told. */
  newMessageCount: number | null;
}

export interface UnreadFacts {
  entries: readonly TranscriptEntry[];
  boundaryAt: number | null;
  unreadAnchor?: ReadUpTo | null;
  mayHoldOlderHistory?: boolean;
  cloudAgentPeerIds: readonly string[] | null;
  viewerAuthId?: string;
}

/** The anchor is the last row read. Its place is trusted over the times, which come from several clocks. */
function isAfterBoundary(entry: TranscriptEntry, boundaryAt: number, anchor?: ReadUpTo | null): boolean {
  if (anchor?.kind === 'at' && anchor.seq !== undefined && entry.seq !== undefined)
    return entry.seq > anchor.seq;
  return (entryTimestampOf(entry) ?? -Infinity) > boundaryAt;
}

/** What the viewer wrote is never news. In a group chat, other people write on the user's side too. */
function isIncoming(entry: TranscriptEntry, viewerAuthId: string | undefined): boolean {
  if (roleClassOf(entry) !== 'user') return true;
  const authorId = ('author' in entry && entry.author?.id) || ('fromUser' in entry && entry.fromUser?.authId);
  return Boolean(viewerAuthId && authorId && authorId !== viewerAuthId);
}

export const isUnread = (entry: TranscriptEntry, options: FoldOptions): boolean =>
  options.unreadBoundaryAt != null &&
  isAfterBoundary(entry, options.unreadBoundaryAt, options.unreadAnchor) &&
  isIncoming(entry, options.groupChatViewer?.authId);

export function isBoundaryBeforeWindow(
  entries: readonly TranscriptEntry[],
  boundaryAt: number,
  mayHoldOlderHistory: boolean,
): boolean {
  const oldest = entries.find((entry) => entryTimestampOf(entry) !== null);
  return mayHoldOlderHistory && boundaryAt < (oldest?.timestampMs ?? -Infinity);
}

export function placeUnreadDivider(
  rows: readonly TranscriptRow[],
  facts: UnreadFacts,
): UnreadDividerInfo | null {
  const {
    entries,
    boundaryAt,
    unreadAnchor,
    mayHoldOlderHistory = true,
    cloudAgentPeerIds,
    viewerAuthId,
  } = facts;
  if (boundaryAt === null) return null;
  const rowIndex = rows.findLastIndex(({ kind }) => kind === 'unread-divider');
  if (rowIndex === -1) return null;
  const isNewMessage = (entry: TranscriptEntry) =>
    roleClassOf(entry) !== 'other' &&
    isIncoming(entry, viewerAuthId) &&
    isAfterBoundary(entry, boundaryAt, unreadAnchor);
  // A set, since one entry may have several rows.
  const counted = new Set(rows.slice(rowIndex).flatMap(entriesOfRow).filter(isNewMessage)).size;
  const place = { rowId: UNREAD_DIVIDER_ID, rowIndex, boundaryAt };
  if (!isBoundaryBeforeWindow(entries, boundaryAt, mayHoldOlderHistory))
    return { ...place, newMessageCount: counted };
  // The server's count includes what cloud agents wrote, which are no messages here.
  const newerRows =
    unreadAnchor?.kind === 'at' && cloudAgentPeerIds?.length === 0 ? unreadAnchor.newerRows : null;
  return {
    ...place,
    newMessageCount: newerRows === null ? null : Math.max(newerRows, counted),
  };
}
