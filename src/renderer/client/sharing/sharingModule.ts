import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import type { LauncherStore } from '../launcher/launcherStore.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { NoticesMembers } from '../notices/noticesModule.ts';
import type { RootPorts } from '../rootPorts.ts';
import type { RosterMembers } from '../roster/rosterModule.ts';
import type { SelectionMembers } from '../selection/selectionModule.ts';
import { createTeamCopyWatchers, type TeamCopyWatchers } from '../team/teamCopies.ts';
import { type BotAccessStore, createBotAccessStore } from './botAccess.ts';
import { type BotPublishing, createBotPublishing } from './publishing.ts';
import { createShareBot, type ShareBot } from './shareBot.ts';

export interface SharingMembers {
  botAccess: BotAccessStore;
  botPublishing: BotPublishing;
  shareBot: ShareBot;
  teamCopies: Pick<TeamCopyWatchers, 'open'>;
}

export function createSharingModule(
  deps: ModuleDeps &
    Pick<RosterMembers, 'roster'> &
    Pick<NoticesMembers, 'accessLossNotice'> &
    SelectionMembers & { launcher: LauncherStore },
): ClientModule<SharingMembers, RootPorts> {
  const botAccess = createBotAccessStore(deps);
  const teamCopies = createTeamCopyWatchers(deps);
  const sharer = createShareBot(deps);
  const { roster, selection, accessLossNotice } = deps;
  return {
    members: {
      botAccess,
      botPublishing: createBotPublishing(deps),
      shareBot: sharer.shareBot,
      teamCopies,
    },
    ports: {
      sourceEvents: { 'server-agent-state': teamCopies.ingestAgentActivity },
      noteAgentChanged(agentId) {
        const serverId = roster.agentNow(agentId)?.serverId;
        if (serverId) botAccess.noteChanged(serverId);
      },
      noteServerResync: botAccess.refreshRead,
      rosterEntries: {
        // What only managers see of the open Bot disappears from the screen, so the user is told why.
        onRowsAccepted({ previous, next }) {
          sharer.noteRows({ previous, next });
          const open = selection.readCurrentAgentId();
          const [before, after] = [previous, next].map((rows) => rows.find(({ id }) => id === open));
          if (before?.viewerCanManage && after?.viewerCanManage === false)
            accessLossNotice.raise({ agentName: after.name, what: 'management' });
        },
      },
    },
    lifecycle: combineLifecycles(botAccess, teamCopies, { reset: sharer.reset }),
  };
}
