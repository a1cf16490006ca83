import { createHostResource, type HostReadDeps } from '../reads/hostReads.ts';

export function createHardwareAccelerationStore(deps: HostReadDeps) {
  const { desktop } = deps;
  const { snapshots, load, refresh, write, dispose } = createHostResource(deps, {
    domain: 'hardware_acceleration',
    operation: 'getHardwareAcceleration',
    read: () => desktop.getHardwareAcceleration(),
  });
  const setEnabled = (enabled: boolean) => write(() => desktop.setHardwareAccelerationEnabled({ enabled }));
  return { snapshots, load, refresh, setEnabled, relaunch: () => desktop.relaunchDesktop(), dispose };
}

export function createSpellCheckStore(deps: HostReadDeps) {
  const { desktop } = deps;
  const { snapshots, load, refresh, write, dispose } = createHostResource(deps, {
    domain: 'spell_check',
    operation: 'getSpellCheckEnabled',
    read: () => desktop.getSpellCheckEnabled(),
  });
  const setEnabled = (enabled: boolean) => write(() => desktop.setSpellCheckEnabled({ enabled }));
  return { snapshots, load, refresh, setEnabled, dispose };
}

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
