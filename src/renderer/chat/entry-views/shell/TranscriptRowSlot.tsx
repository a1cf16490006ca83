import { entryKeyOf } from '../../../client/entries/entryKey.ts';
import type { RowSendState, SendStates } from '../../../client/send/sendStatesByEntry.ts';
import { isQuotedAbove, rowAdjacencyAt, rowGapKind } from '../../rows/adjacency.ts';
import { entriesOfRow, type TranscriptRow } from '../../rows/transcriptRow.ts';
import { useTranscriptInteractions } from '../pieces/TranscriptInteractions.tsx';
import { UnreadDivider, type UnreadDividerPhase } from '../unread/UnreadDivider.tsx';
import { rowPaddingPx } from './rowMeasures.ts';
import { TimestampRow } from './rowTimes.tsx';
import { RowView } from './RowView.tsx';

export interface TranscriptRowSlotProps {
  rows: readonly TranscriptRow[];
  index: number;
  sendStates?: SendStates;
  staleWidgetIds?: ReadonlySet<string>;
  /** The row at which Tab stops; the arrow keys lead on from it. Without one, that is the last row. */
  keyboardRowKey?: string | null;
  isIndicatorTrailing?: boolean;
  isIndicatorSeamingBubble?: boolean;
  unreadDividerPhase?: UnreadDividerPhase;
}

/** Hands a row only plain facts about its neighbours, so that a word streamed into one row redraws no other. */
export function TranscriptRowSlot(props: TranscriptRowSlotProps) {
  const { rows, index, keyboardRowKey, isIndicatorTrailing = false, isIndicatorSeamingBubble = true } = props;
  const { viewer, rendersPageWidgets } = useTranscriptInteractions();
  const row = rows[index];
  if (!row) return null;
  if (row.kind === 'timestamp') return <TimestampRow row={row} />;
  if (row.kind === 'unread-divider') return <UnreadDivider phase={props.unreadDividerPhase} />;

  const isLast = index === rows.length - 1;
  const isAboveIndicator = isLast && isIndicatorTrailing && isIndicatorSeamingBubble;
  const adjacency = rowAdjacencyAt(rows, index, isAboveIndicator, {
    attribution: viewer,
    rendersPageWidgets,
  });
  if (!adjacency) return null;
  const canGoStale = row.kind === 'entry' || row.kind === 'text-run';
  return (
    <RowView
      {...adjacency}
      row={row}
      paddingPx={rowPaddingPx(rows, index, viewer)}
      showsAuthor={rowGapKind(rows, index, viewer) === 'author-name'}
      allowsReplyQuote={!isQuotedAbove(rows, index)}
      sendState={sendStateOf(row, props.sendStates)}
      isStale={canGoStale && props.staleWidgetIds?.has(row.entry.id) === true}
      isKeyboardTarget={
        keyboardRowKey ? row.kind === 'entry' && entryKeyOf(row.entry) === keyboardRowKey : isLast
      }
    />
  );
}

/** A row shows entries of one send at most, and the last of them says the most. */
function sendStateOf(row: TranscriptRow, states: SendStates | undefined): RowSendState | null {
  const entry = entriesOfRow(row).findLast(({ id }) => states?.has(id));
  return (entry && states?.get(entry.id)) ?? null;
}
