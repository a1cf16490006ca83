import { type ReactNode, useMemo } from 'react';
import type { TranscriptSnapshot } from '../../client/transcript/thread.ts';
import { useTranslate, useTexts } from '../../platform/messages/useTranslate.ts';
import type { SendActions } from '../entry-views/delivery/RowDeliveryFooter.tsx';
import { TranscriptRowFrame } from '../entry-views/shell/TranscriptRowFrame.tsx';
import { text } from '../messages.ts';
import { foldAllEntries, isOwnEntry, type PlainRow, rowKeyOf } from '../rows/foldEntries.ts';
import './transcriptPlane.css';
import type { EndFollowing } from './useFollowEnd.ts';

export interface TranscriptPlaneProps extends Pick<TranscriptSnapshot, 'entries' | 'sendStates'> {
  agentId: string;
  agentName: string;
  sendActions: SendActions;
  attach: EndFollowing['attach'];
  /** In place of a conversation that has none yet. */
  empty: ReactNode;
  /** Under the last message. */
  footer: ReactNode;
}

/** The conversation from top to bottom. */
export function TranscriptPlane(props: TranscriptPlaneProps) {
  const { agentId, agentName, entries, sendStates, sendActions, attach, empty, footer } = props;
  const say = useTranslate();
  const texts = useTexts();
  const rows = useMemo(() => foldAllEntries(entries, texts), [entries, texts]);
  return (
    <div
      ref={attach}
      className="tamb-transcript"
      role="log"
      // What is new is announced as a whole, and not word by word.
      aria-live="off"
      aria-label={say(text.transcriptOf, { name: agentName })}
      tabIndex={0}
    >
      <div className="tamb-transcript__column">
        {rows.length === 0 && empty}
        {rows.map((row, index) =>
          row.kind === 'timestamp' ? (
            <time key={row.id} className="tamb-day" dateTime={new Date(row.timestampMs).toISOString()}>
              {row.label}
            </time>
          ) : (
            <TranscriptRowFrame
              key={rowKeyOf(row.entry)}
              entry={row.entry}
              agentId={agentId}
              agentName={agentName}
              isGroupStart={!isSameSpeaker(row, rows[index - 1])}
              isContinuedToNext={isSameSpeaker(row, rows[index + 1])}
              sendState={sendStates.get(row.entry.id)}
              sendActions={sendActions}
            />
          ),
        )}
        {footer}
      </div>
    </div>
  );
}

const isSameSpeaker = (row: PlainRow, neighbour: PlainRow | undefined) =>
  row.kind === 'entry' &&
  neighbour?.kind === 'entry' &&
  isOwnEntry(row.entry) === isOwnEntry(neighbour.entry);
