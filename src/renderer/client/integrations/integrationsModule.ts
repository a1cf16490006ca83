import { createDocumentActivitySource } from '../../../foundation/page/documentActivity.ts';
import type { MachinesStore } from '../account/machines.ts';
import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { createAccountNamesStore } from './accountNames.ts';
import { createBanksStore } from './banks.ts';
import { createComputerUsePermissionsStore } from './computerUsePermissions.ts';
import { createConnectedAppCountStore } from './connectedAppCount.ts';
import { createConnectLogosStore } from './connectLogos.ts';
import { createCredentialsStore } from './credentials/credentialsStore.ts';
import { followConnectedApps } from './followConnectedApps.ts';
import { createListenerIntegrationsStore } from './listenerIntegrations.ts';
import { createConnectorSignIns } from './mcp/connectorSignIns.ts';
import { createMcpStore } from './mcp/mcpStore.ts';
import { createMcpAppsStore } from './mcpApps.ts';
import { createMessagesAccessStore } from './messagesAccess.ts';
import { createObsidianVaultStore } from './obsidianVault.ts';
import { createTeamTailnetStore } from './teamTailnets.ts';
import { createVisualizationsStore } from './visualizations.ts';

type IntegrationsDeps = ModuleDeps & { machines: MachinesStore };

function createIntegrationStores(deps: IntegrationsDeps) {
  const activity = createDocumentActivitySource();
  const mcp = createMcpStore({ ...deps, activity });
  return {
    mcp,
    connectorSignIns: createConnectorSignIns({ ...deps, mcp }),
    banks: createBanksStore(deps),
    teamTailnets: createTeamTailnetStore({ ...deps, onChanged: mcp.noteServerCredentialsChanged }),
    accountNames: createAccountNamesStore(deps.registry),
    connectLogos: createConnectLogosStore(deps.registry),
    connectedAppCount: createConnectedAppCountStore(deps.registry),
    listenerIntegrations: createListenerIntegrationsStore({
      ...deps,
      activity,
      onConnectionChanged: mcp.noteServerCredentialsChanged,
    }),
    messagesAccess: createMessagesAccessStore({
      ...deps,
      onEnablementWritten: () => void deps.machines.refresh(),
    }),
    computerUsePermissions: createComputerUsePermissionsStore({ ...deps, activity }),
    obsidianVault: createObsidianVaultStore(deps),
    mcpApps: createMcpAppsStore(deps),
    credentials: createCredentialsStore(deps),
    visualizations: createVisualizationsStore(deps),
  };
}

/** What connects the user's Bots to the outside. Nothing is read before a screen asks. */
export function createIntegrationsModule(
  deps: IntegrationsDeps,
): ClientModule<ReturnType<typeof createIntegrationStores>> {
  const members = createIntegrationStores(deps);
  /** The main window does it for all. */
  const catchUpOnRules = () => {
    if (deps.desktop.popoutAgentId === null) members.mcp.catchUpOnToolPermissions();
  };
  return {
    members,
    ports: {
      noteEveryFocus: members.connectorSignIns.noteEveryFocus,
      noteTeamChanged: members.mcp.noteTeamChanged,
      noteServerResync: catchUpOnRules,
      noteServerField: {
        zellToolAccess: members.mcp.noteZellToolAccessChanged,
        toolPermissions: members.mcp.adoptServerToolPermissions,
      },
    },
    lifecycle: combineLifecycles(
      ...Object.values(members),
      followConnectedApps(members.mcp, members.connectedAppCount),
      { connect: catchUpOnRules, noteReconnect: catchUpOnRules },
    ),
  };
}
