import { TRANSCRIPT_ROW_KINDS } from '../../closedLists.ts';
import { report } from '../../reportShape.ts';
import { atLeast0, flag, member, optional, positive, whole } from '../../rules.ts';
import { ENTRY_KINDS } from '../transcripts.ts';

const rowKind = optional(member(TRANSCRIPT_ROW_KINDS));
const kindCount = (value: unknown): value is number => whole(value) && value <= TRANSCRIPT_ROW_KINDS.length;

/** Rows that came or went in a conversation on the screen, with one of their kinds. */
export const transcriptPaintRowsChanged = report(
  {
    surface: member(['chat', 'agent-exchange']),
    reason: member(['install', 'cards', 'boundary', 'edge', 'prepend', 'live']),
    removedRows: whole,
    insertedRows: whole,
    removedKind: rowKind,
    removedKindCount: kindCount,
    insertedKind: rowKind,
    insertedKindCount: kindCount,
    rowsBefore: whole,
    rowsAfter: whole,
    viewport: member(['in_view', 'off_screen', 'unknown']),
    scrollMode: member(['pinned', 'scrolled_up', 'unknown']),
    occurrence: positive,
  },
  {
    where: (rows) =>
      rows.removedRows + rows.insertedRows > 0 &&
      (rows.removedKind === undefined) === (rows.removedKindCount === 0) &&
      (rows.insertedKind === undefined) === (rows.insertedKindCount === 0),
  },
);

export const transcriptFirstLayout = report(
  {
    reason: member(['settled', 'ceiling', 'left']),
    heldMs: atLeast0,
    unsettledBodies: whole,
    unsettledPlaceholders: whole,
    cloudAgentCards: whole,
  },
  { exact: true },
);

export const unclaimedCardKey = report({ entryKind: member(ENTRY_KINDS), occurrence: positive });

export const mediaVideoError = report({
  surface: member(['message', 'lightbox', 'gallery', 'file_viewer']),
  mediaErrorCode: member(['aborted', 'network', 'decode', 'source_not_supported', 'unknown']),
  mime: member(['mp4', 'webm', 'quicktime', 'other', 'unknown']),
  sourceScheme: member(['https', 'http', 'blob', 'data', 'media', 'other']),
  occurrence: positive,
});

export const cloudAgentInfoRead = report(
  { outcome: member(['ready', 'failed', 'closed_before_settle']), durationMs: atLeast0, seeded: flag },
  { exact: true },
);
