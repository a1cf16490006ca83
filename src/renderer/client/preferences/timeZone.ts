import { createHostResource, type HostReadDeps } from '../reads/hostReads.ts';

export function createTimeZoneStore(deps: HostReadDeps) {
  const { desktop } = deps;
  const { snapshots, load, refresh, heal, ingest, write, dispose } = createHostResource(deps, {
    domain: 'time_zone',
    operation: 'getTimeZone',
    read: () => desktop.getTimeZone(),
  });
  const setOverride = (timeZone: string | null) => write(() => desktop.setTimeZoneOverride({ timeZone }));
  return {
    snapshots,
    load,
    retry: refresh,
    setOverride,
    ingestChanged: ingest,
    noteReconnect: heal,
    noteWindowFocus: heal,
    dispose,
  };
}
