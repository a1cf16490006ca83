import { useCallback, useEffect, useRef } from 'react';
import type { ReadState } from '../../../../foundation/resources/readState.ts';
import { useFeatureGate } from '../../../client/experiments/featureGates.ts';
import { useClient } from '../../../client/useClient.tsx';
import { type ConnectAppsSurface, createConnectAppsReadyObserver } from './connectAppsReady.ts';

const heldAtOpenOf = ({ status }: ReadState<unknown>) =>
  status === 'loading' || status === 'ready' || status === 'failed' ? status : 'nothing';
const isSettled = ({ status }: ReadState<unknown>) => status !== 'loading';

/** Returns what a list of apps calls after each commit, with whether it shows any rows. */
export function useConnectAppsReadyCommit(surface: ConnectAppsSurface): (hasRows: boolean) => void {
  const { mcp, clock, reports } = useClient();
  const isOn = useFeatureGate('tamb_connect_apps_ready');
  const observer = useRef<ReturnType<typeof createConnectAppsReadyObserver> | null>(null);
  /** What a commit said before there was an observer. */
  const early = useRef<boolean | null>(null);

  useEffect(() => {
    if (!isOn) return;
    const { catalogSnapshots, knownServers } = mcp;
    const own = createConnectAppsReadyObserver({
      surface,
      heldAtOpen: heldAtOpenOf(catalogSnapshots.get()),
      openedAt: clock.monotonicNow(),
      now: () => clock.monotonicNow(),
      report: (record) => reports.reportClientFailure(record),
    });
    const observe = () => {
      const [catalog, servers] = [catalogSnapshots.get(), knownServers.get()];
      own.observe({
        catalogSettled: isSettled(catalog),
        serversSettled: isSettled(servers),
        failed: catalog.status === 'failed' || servers.status === 'failed',
      });
    };
    const stops = [catalogSnapshots.subscribe(observe), knownServers.subscribe(observe)];
    observe();
    if (early.current !== null) own.noteCommit(early.current);
    early.current = null;
    observer.current = own;
    return () => {
      for (const stop of stops) stop();
      observer.current = null;
      early.current = null;
      own.close();
    };
  }, [isOn, surface, mcp, clock, reports]);

  return useCallback((hasRows) => {
    if (observer.current) observer.current.noteCommit(hasRows);
    else early.current = hasRows;
  }, []);
}
