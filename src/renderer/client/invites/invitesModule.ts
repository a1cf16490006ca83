import { type Cell, createCell } from '../../../foundation/resources/cell.ts';
import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { RootPorts } from '../rootPorts.ts';
import { createBotInvitesStore } from '../sharing/botInvites.ts';
import { createBotManagersStore } from '../sharing/botManagers.ts';
import type { GrantableRole } from '../sharing/vocabulary.ts';
import { createAgentInviteStore } from './agentInvite.ts';

const createStores = (deps: ModuleDeps) => ({
  agentInvite: createAgentInviteStore(deps),
  botInvites: createBotInvitesStore(deps),
  botManagers: createBotManagersStore(deps),
});

export interface InvitesMembers extends ReturnType<typeof createStores> {
  /** The role that the last person who was added to a Bot got. */
  rememberedInviteRole: Cell<GrantableRole | null>;
}

/** Who was asked to use or manage the user's Bots, and the invitation that the user has got. */
export function createInvitesModule(
  deps: ModuleDeps,
): ClientModule<InvitesMembers, Pick<RootPorts, 'noteAgentChanged'>> {
  const stores = createStores(deps);
  const rememberedInviteRole = createCell<GrantableRole | null>(null);
  return {
    members: { ...stores, rememberedInviteRole },
    // An invite that is accepted changes who has access to the Bot.
    ports: { noteAgentChanged: stores.botInvites.refreshWatched },
    lifecycle: combineLifecycles(...Object.values(stores), { reset: () => rememberedInviteRole.set(null) }),
  };
}
