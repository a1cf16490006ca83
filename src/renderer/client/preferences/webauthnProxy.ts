import { createHostSetting, type HostReadDeps } from '../reads/hostReads.ts';

/** Whether the box may ask for this computer's security keys. */
export function createWebauthnProxyStore(deps: HostReadDeps) {
  const { desktop } = deps;
  const { snapshots, connect, ingest, write, dispose } = createHostSetting(deps, {
    domain: 'computer',
    operation: 'getWebauthnProxyEnabled',
    seed: desktop.initialWebauthnProxyEnabled,
    read: () => desktop.getWebauthnProxyEnabled(),
  });
  const setEnabled = (enabled: boolean) => write(() => desktop.setWebauthnProxyEnabled({ enabled }));
  return { snapshots, connect, ingestChanged: ingest, setEnabled, dispose };
}
