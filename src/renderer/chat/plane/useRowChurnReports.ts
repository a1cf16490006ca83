import { useCallback, useRef } from 'react';
import { useClient } from '../../client/useClient.tsx';
import type { RowChurnReport } from './models/rowChurnReport.ts';

/** A plane whose rows never rest soon falls silent. */
const MOST_REPORTS = 10;

/** Reports rows that moved under the reader's eyes. */
export function useRowChurnReports(surface: 'chat' | 'agent-exchange'): (report: RowChurnReport) => void {
  const { reportClientFailure } = useClient().reports;
  const occurrences = useRef(0);
  return useCallback(
    (report) => {
      const occurrence = ++occurrences.current;
      if (occurrence <= MOST_REPORTS)
        reportClientFailure({ kind: 'transcript_paint_rows_changed', surface, ...report, occurrence });
    },
    [reportClientFailure, surface],
  );
}
