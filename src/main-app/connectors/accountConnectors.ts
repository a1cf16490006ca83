import type { AccountScope } from '../../foundation/model/accounts/accountScope.ts';
import { skipRefusedSettingsWrite } from '../../main-core/settings/unreadableSettings.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import type { FencedAccount } from '../accounts/accountFence.ts';
import { backendAccessForScope } from '../accounts/backend/accountClients.ts';
import type { BackendAccess, FeatureGates } from '../accounts/backend/backendAccess.ts';
import type { BoxArea } from '../box/area.ts';
import { createDashboardTambBackendMcpExec } from './backendMcpExec.ts';
import { createBoxMcpPort } from './boxMcpPort.ts';
import { createCatalogue } from './catalogue/catalogue.ts';
import type { RemovedServer } from './manager/mcpManager.ts';
import { createAccountServers } from './registry/accountServers.ts';
import type { McpDisplayServer } from './registry/displayServer.ts';
import { createCredentialChanges } from './registry/credentialChanges.ts';
import { createMcpServerRegistry } from './registry/createMcpServerRegistry.ts';
import { createDefinitionSource } from './registry/definitionSource.ts';
import { createDisplayListing } from './registry/displayListing.ts';
import { readEffectiveUserPlugins } from './registry/effectivePlugins.ts';
import { createListingCache } from './registry/listingCache.ts';
import type { ReportListing } from './registry/listingReports.ts';
import { createSignInStates } from './registry/signInStates.ts';
import { createSummaries } from './registry/summaries.ts';
import { createMcpAccountWriter } from './registry/writes/accountWriter.ts';
import { createPluginBackfill } from './registry/writes/pluginBackfill.ts';
import { createPluginWrites } from './registry/writes/pluginWrites.ts';
import { toolRuleGates } from './tools/renamedTools.ts';
import type { ReportSignInStep } from './sign-in/signInReports.ts';
import { createMcpToolHub } from './tools/toolHub.ts';

export interface AccountConnectorsDeps {
  core: Pick<HostCore, 'settings' | 'clock' | 'emitToPages'>;
  access: BackendAccess;
  gates: Pick<FeatureGates, 'checkFeatureGate'>;
  box: Pick<BoxArea, 'legs' | 'accountScope'>;
  forgetServer(server: RemovedServer): void;
  /** Brings what the user has told Bots about servers to the box. */
  pushToBox(): void;
  report: ReportSignInStep;
  reportListing: ReportListing;
}

export type AccountConnectors = ReturnType<typeof createAccountConnectors>;

/** All that the host knows and does about one account's connectors. Another account gets its own. */
export function createAccountConnectors(
  deps: AccountConnectorsDeps,
  account: FencedAccount & { scope: AccountScope },
) {
  const { core, gates } = deps;
  const { settings, clock } = core;
  const access = backendAccessForScope(deps.access, account.scope);
  const gate = (name: string) => () => gates.checkFeatureGate(name);

  const backend = createDashboardTambBackendMcpExec({ access });
  const credentials = createCredentialChanges();
  const accountServers = createAccountServers({
    access,
    onRead(rows) {
      if (account.hasLeft()) return;
      // Another device has signed in to a server, or out of one.
      if (!credentials.takeSignedInCredentialChanges(rows)) hub.expireListing();
      moveNamedInstructions(rows);
      backfillPlugins(rows);
    },
  });
  const catalogue = createCatalogue({
    access,
    clock,
    includesBlocked: gate('orvo_bot_desktop_catalog_blocked_plugins'),
  });
  const hub = createMcpToolHub({
    accountServers,
    definitions: createDefinitionSource({ access }, accountServers),
    backend,
    box: createBoxMcpPort(deps.box, account.scope),
    settings,
    gates: { ...toolRuleGates(gates), needsGrantRowIdentity: () => true },
    onFirstCall: ({ server, outcome }) =>
      deps.report({
        phase: 'first_call_ok',
        outcome,
        serverName: server?.name ?? '',
        serverId: server?.id,
      }),
    reportListing: deps.reportListing,
    clock,
  });
  const signInStates = createSignInStates(backend);
  const listings = createListingCache({ backend, listBox: hub.listBoxTools, clock });
  const writer = createMcpAccountWriter({ access });
  const backfillPlugins = createPluginBackfill({
    account,
    settings,
    writer,
    readEffectivePlugins: () => readEffectiveUserPlugins({ access }, { useReplica: false }),
    onInstalled: () => registry.reload(),
  });
  const registry = createMcpServerRegistry({
    accountServers,
    listings,
    signInStates,
    summaries: createSummaries({
      listings,
      signInStateOf: signInStates.latestFor,
      blocksOf: hub.blocksOf,
      instructionsFor: settings.getRawMcpCustomInstructionByServerId,
    }),
    display: createDisplayListing((updates) => {
      if (!account.hasLeft()) core.emitToPages('mcp-listing-updated', updates);
    }),
    hub,
    writer,
    plugins: createPluginWrites({
      writer,
      accountServers,
      readPlugin: catalogue.readPlugin,
      readEffectivePlugins: () => readEffectiveUserPlugins({ access }),
    }),
    forgetServer(server) {
      // Another account may have a server of the same id, and rules for it.
      if (!account.hasLeft()) deps.forgetServer(server);
    },
    credentials,
    reportListing: deps.reportListing,
    clock,
  });

  /** Earlier builds kept what the user has told Bots about a server under its shown name. */
  function moveNamedInstructions(rows: readonly McpDisplayServer[]): void {
    const named = settings.getMcpCustomInstructions();
    const moved = rows.filter(
      ({ id, name }) =>
        Object.hasOwn(named, name) && settings.getRawMcpCustomInstructionByServerId(id) === undefined,
    );
    skipRefusedSettingsWrite(() => {
      for (const { id: serverId, name: displayName } of moved)
        settings.migrateMcpCustomInstructionToServerId({ serverId, displayName });
    }, 'mcp-instructions-migration');
    if (moved.length > 0) deps.pushToBox();
  }

  return {
    account,
    access,
    registry,
    hub,
    catalogue,
    readEffectivePlugins: () => readEffectiveUserPlugins({ access }, { useReplica: false }),
  };
}
