import { useCallback, useEffect, useMemo, useState } from 'react';
import { emptySnapshot, type TranscriptSnapshot } from '../../../client/transcript/snapshot.ts';
import { afterNextPaint } from '../../../platform/timing/afterNextPaint.ts';

const pendingInstallSnapshot = (read: TranscriptSnapshot['read']): TranscriptSnapshot => ({
  ...emptySnapshot,
  read,
});

export interface PlaneInstall {
  install: 'pending' | 'installed';
  snapshot: TranscriptSnapshot;
  installNow: () => void;
}

/** A team viewer's plane that opens with its rows at hand paints once without them, so that the switch shows at once. */
export function usePlaneInstall(
  planeKey: string,
  isTeamViewerPlane: boolean,
  loaded: TranscriptSnapshot,
): PlaneInstall {
  const visitNumbered = (id: number) => ({
    planeKey,
    id,
    opensWithLoadedTeamRows: isTeamViewerPlane && loaded.entries.length > 0,
  });
  const [stored, store] = useState(() => visitNumbered(0));
  const visit = stored.planeKey === planeKey ? stored : visitNumbered(stored.id + 1);
  if (visit !== stored) store(visit);

  const [installedId, setInstalledId] = useState(-1);
  const isPending = visit.opensWithLoadedTeamRows && installedId < visit.id;
  const installNow = useCallback(() => setInstalledId((id) => Math.max(id, visit.id)), [visit.id]);
  useEffect(() => {
    if (isPending) afterNextPaint(installNow);
  }, [isPending, installNow]);

  const pending = useMemo(() => pendingInstallSnapshot(loaded.read), [loaded.read]);
  return { install: isPending ? 'pending' : 'installed', snapshot: isPending ? pending : loaded, installNow };
}
