import { useState } from 'react';
import { useShowToast } from '../../../client/notices/Toasts.tsx';
import { shareFailureText } from '../../../client/sharing/shareFailureText.ts';
import { captureError } from '../../../platform/errorReports.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import type { ResourceKind, ResourceList, ResourceRow } from './botResources.ts';
import { text } from './messages.ts';

/** A row that is being made private. It keeps its place until its exit has played, whatever the list says. */
export interface Departure {
  kind: ResourceKind;
  row: ResourceRow;
  index: number;
  hasExited: boolean;
  isWritten: boolean;
}

/** One write at a time. `onWrite` hears each, and whether it landed. */
export function useResourceDepartures(
  lists: Record<ResourceKind, ResourceList>,
  onWrite: (hasLanded: Promise<boolean>) => void,
) {
  const say = useTranslate();
  const showToast = useShowToast();
  const [departures, setDepartures] = useState<readonly Departure[]>([]);
  const isPending = departures.some(({ isWritten }) => !isWritten);
  const change = (kind: ResourceKind, key: string, changes: Partial<Departure> | null) =>
    setDepartures((all) =>
      all.flatMap((one) => {
        if (one.kind !== kind || one.row.key !== key) return [one];
        return changes ? [{ ...one, ...changes }] : [];
      }),
    );

  const write = async (kind: ResourceKind, row: ResourceRow) => {
    const { key } = row;
    try {
      await lists[kind].makePrivate?.(row);
      change(kind, key, { isWritten: true });
      return true;
    } catch (error) {
      captureError(error, { area: 'bot-sharing', level: 'warning' });
      change(kind, key, null);
      showToast({ kind: 'error', text: shareFailureText(say, error, text.failed) });
      return false;
    }
  };

  return {
    departures,
    isPending,
    makePrivate(kind: ResourceKind, row: ResourceRow, index: number) {
      if (isPending) return;
      setDepartures((all) => [...all, { kind, row, index, hasExited: false, isWritten: false }]);
      onWrite(write(kind, row));
    },
    endExit: (kind: ResourceKind, key: string) => change(kind, key, { hasExited: true }),
  };
}

export function rowsWithDepartures(rows: readonly ResourceRow[], departures: readonly Departure[]) {
  const shown = rows
    .filter(({ key }) => !departures.some(({ row }) => row.key === key))
    .map((row) => ({ row, isLeaving: false }));
  for (const { row, index, hasExited } of departures)
    if (!hasExited) shown.splice(index, 0, { row, isLeaving: true });
  return shown;
}
