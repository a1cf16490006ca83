import { use, useMemo } from 'react';
import { useFeatureGate } from '../client/experiments/featureGates.ts';
import type { PaletteCommand, UseCommands } from '../client/paletteCommand.ts';
import { ShellActionsContext } from '../client/shellActions.ts';
import { canManageBot, isMultiplayerBot } from '../client/team/teamBotRules.ts';
import { useTeamBotsAvailable } from '../client/team/useTeamBotFacts.ts';
import { MULTIPLAYER_GATE } from '../client/transcript/viewedSession.ts';
import { useClient } from '../client/useClient.tsx';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../platform/stores/useStoreSelector.ts';
import { text } from './messages.ts';

export const useCommands: UseCommands = function useTeamBotCommands() {
  const say = useTranslate();
  const shell = use(ShellActionsContext);
  const { reports, roster, selection } = useClient();
  const hasTeamBots = useTeamBotsAvailable();
  const isGateOn = useFeatureGate(MULTIPLAYER_GATE);
  const agentId = useStoreSelector(selection.snapshots, ({ currentAgentId }) => currentAgentId);
  const managedName = useStoreSelector(roster.snapshots, ({ agentsById }) => {
    const agent = agentsById.get(agentId ?? '');
    return agent && isMultiplayerBot(agent, isGateOn) && canManageBot(agent) ? agent.name : null;
  });
  return useMemo(() => {
    const commands: PaletteCommand[] = [];
    const { browseTeamBots, openTeamBot } = shell ?? {};
    if (hasTeamBots && browseTeamBots)
      commands.push({
        id: 'team-bots:browse',
        label: say(text.browse),
        icon: 'people',
        keywords: ['shared', 'team', 'add', 'discover'],
        run() {
          reports.reportBotCreate({ action: 'browse_opened', entrypoint: 'palette' });
          browseTeamBots();
        },
      });
    if (agentId !== null && managedName !== null && openTeamBot)
      commands.push({
        id: 'team-bots:configure',
        label: say(text.configure, { name: managedName }),
        icon: 'wrench',
        keywords: ['tools', 'secrets', 'vault', 'memories', 'service accounts', 'configure'],
        run: () => openTeamBot({ agentId, panel: 'details' }),
      });
    return commands;
  }, [agentId, hasTeamBots, managedName, reports, say, shell]);
};
