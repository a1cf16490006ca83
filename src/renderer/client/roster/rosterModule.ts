import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { RootPorts } from '../rootPorts.ts';
import { createRosterStore, type RosterStore } from './rosterStore.ts';

export interface RosterMembers {
  roster: RosterStore;
}

export function createRosterModule(deps: Pick<ModuleDeps, 'source'>): ClientModule<RosterMembers, RootPorts> {
  const roster = createRosterStore(deps);
  return {
    members: { roster },
    ports: {
      sourceEvents: {
        'agents-event': roster.ingestAgentsEvent,
        'agents-roster-seed': roster.ingestSeed,
      },
      healFailedReads() {
        if (roster.snapshots.get().failure) roster.refresh();
      },
      noteServerResync: roster.refresh,
      noteAgentChanged: roster.refresh,
    },
    lifecycle: combineLifecycles({ ...roster, noteWindowFocus: roster.refresh }),
  };
}
