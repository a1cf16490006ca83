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
