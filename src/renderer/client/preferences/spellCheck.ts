import { createHostResource, type HostReadDeps } from '../reads/hostReads.ts';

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
