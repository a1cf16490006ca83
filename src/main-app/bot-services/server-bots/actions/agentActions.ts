import { Code } from '@connectrpc/connect';
import { agentId } from '../../../../foundation/validate/namedValidators.ts';
import { rpcObject } from '../../../../foundation/validate/rpcValidator.ts';
import { withoutAbsent } from '../../../../foundation/withoutAbsent.ts';
import { isConnectError } from '../../../accounts/backend/connectErrors.ts';
import type { ServerRequests } from '../../../hostArea.ts';
import { createAgentEditsClient as edits } from '../../clients/agentEdits.ts';
import { createAgentsClient } from '../../clients/agents.ts';
import type { ServerRosters } from '../serverRosters.ts';
import { checkedArgs, refusedAction } from './actionFailure.ts';
import { checkedRequests } from './checkedRequests.ts';

const deleteArgs = rpcObject({ id: agentId });

/** What the sidebar does with a Bot of the server. None of it wakes the box. */
export const agentActions = ({ rosters }: { rosters: ServerRosters }): ServerRequests => ({
  ...checkedRequests({
    async setAgentUnread({ id, isUnread }, { access }) {
      await edits({ access }).setSidebarState(id, isUnread ? { markUnread: true } : { markRead: true });
      return null;
    },
    async setAgentHiddenFromSidebar({ id, isHidden }, { access }) {
      const stateUpdatedAt = await edits({ access }).setSidebarState(id, { hiddenFromSidebar: isHidden });
      return withoutAbsent({ stateUpdatedAt: stateUpdatedAt ?? undefined });
    },
    async setAgentNotifyOnUpdates({ id, isEnabled }, { access }) {
      await edits({ access }).setSidebarState(id, { notifyOnUpdatesEnabled: isEnabled });
      return null;
    },
    async setAgentDraftingDisabled({ id, isDisabled }, { access }) {
      await rosters.outdatedBy(edits({ access }).setDraftingDisabled(id, isDisabled));
      return null;
    },
    setGroupMembers: async ({ id, memberAgentIds }, { access }) => ({
      ...(await rosters.edit(access, () => edits({ access }).setRoomMembers(id, memberAgentIds))),
    }),
  }),

  // The coordinator can't learn of them from a box that sleeps, nor of a teammate's from any box.
  async listServerAgents(_, { access }) {
    const [reading, ofTeams] = await Promise.all([
      rosters.of(access).then((roster) => roster.read()),
      // The user's own Bots don't depend on the teams' list, and a Bot that stays unknown is looked up again.
      createAgentsClient({ access }, { photoOf: () => null })
        .listAgents()
        .catch(() => []),
    ]);
    const own = reading.status === 'ready' ? reading.agents.map(({ id, harness }) => ({ id, harness })) : [];
    const teammates = ofTeams.filter(({ viewerIsOwner }) => viewerIsOwner === false);
    return [
      ...own,
      ...teammates.map(({ agentId: id, harness, viewerIsOwner }) => ({ id, harness, viewerIsOwner })),
    ];
  },

  // The pages delete several at once; the coordinator asks for them one by one.
  async deleteAgent(args, { access }) {
    const { id } = checkedArgs('deleteAgent', deleteArgs, args);
    const roster = await rosters.of(access);
    try {
      await rosters.outdatedBy(edits({ access }).remove(id));
    } catch (error) {
      if (isConnectError(error, Code.PermissionDenied)) throw refusedAction(error.rawMessage);
      // What somebody else has deleted counts as deleted.
      if (!isConnectError(error, Code.NotFound)) throw error;
    }
    roster.applyAgentRemoval(id);
  },
});
