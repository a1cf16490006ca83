import { shownValue } from '../../../foundation/resources/readState.ts';
import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { RootPorts } from '../rootPorts.ts';
import type { TeamMembers } from '../team/teamModule.ts';
import { type BotTemplatesStore, createBotTemplatesStore } from './botTemplates.ts';
import { type BotTemplateImports, createTemplateImports } from './templateImports.ts';

export interface TemplatesMembers {
  botTemplates: BotTemplatesStore;
  botTemplateImports: BotTemplateImports;
}

export function createTemplatesModule(
  deps: ModuleDeps & Pick<TeamMembers, 'team'>,
): ClientModule<TemplatesMembers, RootPorts> {
  const own = createBotTemplatesStore(deps);
  const imports = createTemplateImports(deps);
  const followTeam = () => {
    const team = shownValue(deps.team.snapshots.get());
    if (team) void own.noteOpenTeam({ kind: 'known', teamId: team.selectedTeamId });
  };
  return {
    members: { botTemplates: own.store, botTemplateImports: imports.store },
    ports: { rosterEntries: { onAgentsDeleted: own.evictForSourceAgents } },
    lifecycle: combineLifecycles(
      own.lifecycle,
      imports.lifecycle,
      { connect: followTeam },
      deps.team.snapshots.subscribe(followTeam),
    ),
  };
}
