import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { createExperimentsStore, type ExperimentsStore } from './experiments.ts';

export interface ExperimentsMembers {
  experiments: ExperimentsStore;
}

export function createExperimentsModule(
  deps: Pick<ModuleDeps, 'desktop' | 'session'>,
): ClientModule<ExperimentsMembers> {
  const experiments = createExperimentsStore(deps);
  return { members: { experiments }, ports: {}, lifecycle: combineLifecycles(experiments) };
}
