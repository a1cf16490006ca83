import { memo } from 'react';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { formatTimeOfDay, formatTranscriptTimestamp } from '../../rows/timestamps.ts';
import type { RowOfKind } from '../../rows/transcriptRow.ts';
import { rowMeasures } from './rowMeasures.ts';

/** The row's time. With an id it describes another element, and is read out in full. */
export const RowTime = memo(function RowTime({ timestampMs, id }: { timestampMs: number; id?: string }) {
  const texts = useTexts();
  return (
    <time
      id={id}
      className="tamb-row-timestamp"
      dateTime={new Date(timestampMs).toISOString()}
      aria-label={id && formatTranscriptTimestamp(texts, timestampMs)}
      aria-hidden={id ? undefined : true}
      data-find-skip=""
    >
      {formatTimeOfDay(texts, timestampMs)}
    </time>
  );
});

export const TimestampRow = memo(function TimestampRow({ row }: { row: RowOfKind<'timestamp'> }) {
  return (
    <time
      className="tamb-day"
      dateTime={new Date(row.timestampMs).toISOString()}
      style={{ height: rowMeasures.timestampRowPx }}
      data-row-key={row.id}
      data-find-skip=""
    >
      {row.label}
    </time>
  );
});
