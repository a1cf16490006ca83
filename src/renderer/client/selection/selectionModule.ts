import type { ClientModule } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { createSelectionStore, type SelectionDeps, type SelectionStore } from './selection.ts';

export interface SelectionMembers {
  selection: SelectionStore;
}

export function createSelectionModule(deps: SelectionDeps): ClientModule<SelectionMembers> {
  const selection = createSelectionStore(deps);
  return { members: { selection }, ports: {}, lifecycle: combineLifecycles(selection) };
}
