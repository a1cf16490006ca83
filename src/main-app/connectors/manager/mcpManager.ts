import { join } from 'node:path';
import { lazy } from '../../../foundation/lazy.ts';
import { relayRedirectUriOf } from '../../../foundation/mcp/signInRelay.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';
import { skipRefusedSettingsWrite } from '../../../main-core/settings/unreadableSettings.ts';
import { type FencedAccount, fenceAccount } from '../../accounts/accountFence.ts';
import { TambAuthSignInRequiredError } from '../../accounts/auth/authErrors.ts';
import { backendAccessForScope } from '../../accounts/backend/accountClients.ts';
import type { Accounts } from '../../accounts/startAccounts.ts';
import type { BoxArea } from '../../box/area.ts';
import type { MainEdgeHandlers } from '../../hostArea.ts';
import type { Telemetry } from '../../telemetry/telemetry.ts';
import { createDashboardTambBackendMcpExec } from '../backendMcpExec.ts';
import type { McpServerRegistry } from '../registry/mcpServerRegistry.ts';
import { reportMcpFailure } from '../reportMcpFailure.ts';
import { createConnectorAuthService } from '../sign-in/connectorAuthService.ts';
import { createTambMcpOAuthLoopback } from '../sign-in/loopback/oauthLoopback.ts';
import { createProtectedResourceReader } from '../sign-in/protectedResource.ts';
import { createSignInCalls } from '../sign-in/signInCalls.ts';
import { toolRuleGates } from '../tools/renamedTools.ts';
import { createSignInReports } from '../sign-in/signInReports.ts';
import { createBanks } from './banks.ts';
import { createBoxPush } from './boxPush.ts';
import { createConnectorAccounts } from './connectorAccounts.ts';
import { createConnectorPreferences } from './connectorPreferences.ts';
import { createCustomInstructions } from './customInstructions.ts';
import { openPendingResets } from './pendingResets.ts';
import { createPrivacyCheck } from './privacyForSignIn.ts';
import { readTeamPluginPopularity } from './teamPopularity.ts';
import { createToolPermissions } from './toolPermissions.ts';

export interface McpManagerDeps {
  core: HostCore;
  accounts: Pick<Accounts, 'access' | 'experiments'>;
  box: Pick<BoxArea, 'hostSettings' | 'accountScope'>;
  telemetry: Telemetry;
  callbackPorts?: readonly number[] | undefined;
  /** The registry of whoever is signed in now. */
  getRegistry(): McpServerRegistry;
}

export interface RemovedServer {
  serverId: string;
  /** The name under which earlier builds kept the user's instructions. */
  name: string;
  /** Another row has the same name, so what is kept under it stays. */
  isNameShared: boolean;
}

/** Signing in to connectors, and what the user has told Bots about each. */
export interface McpManager {
  handlers: readonly Partial<MainEdgeHandlers>[];
  /** The server is gone: so are its sign-ins, the user's instructions for it, and its tools' permissions. */
  forgetServer(server: RemovedServer): void;
  /** The user's instructions and rules have changed. */
  pushToBox(): void;
  /** The app is online for somebody who is signed in. */
  noteBoxConnected(): void;
  noteOpenedOutside(url: string): void;
  noteAccountDeparted(): void;
  dispose(): void;
}

export function createMcpManager(deps: McpManagerDeps): McpManager {
  const { core, accounts, getRegistry } = deps;
  const { settings, clock, texts, runtime } = core;
  const gate = (name: string) => () => accounts.experiments.checkFeatureGate(name);
  const loopback = createTambMcpOAuthLoopback({
    texts,
    clock,
    hasHandlerFor: runtime.system.hasHandlerFor,
    openOutside: core.openOutside,
    ports: deps.callbackPorts,
    relayRedirectUri: () => relayRedirectUriOf(accounts.access.backend.backendUrl),
    classifyByErrorSubtype: gate('orvo_bot_oauth_error_subtype'),
  });
  /** Takes a while to load, and few need it. */
  const publicFetch = lazy(async () =>
    (await import('../../link-previews/publicFetch.ts')).createPublicFetch(core),
  );
  const fetchProtectedResourceMetadata = createProtectedResourceReader({
    fetch: core.fetch,
    fetchPublic: async (url, options) => (await publicFetch())(url, options),
    clock,
  });
  const report = createSignInReports(deps.telemetry);
  const logos = lazy(async () => {
    const [{ createPluginLogos }, fetchResource] = await Promise.all([
      import('./pluginLogos.ts'),
      publicFetch(),
    ]);
    const folder = join(core.folders.userData, 'plugin-logos');
    return createPluginLogos({ folder, fetchResource, clock });
  });

  const pendingResets = openPendingResets(join(core.folders.userData, 'mcp-rule-resets.json'));

  /** Everything that is begun for one account, and ends with it. */
  const beginFor = (account: FencedAccount) => {
    if (account.scope === undefined) throw new TambAuthSignInRequiredError(texts.forPages);
    const access = backendAccessForScope(accounts.access, account.scope);
    const registry = getRegistry();
    const calls = createSignInCalls({ access });
    const exec = createDashboardTambBackendMcpExec({ access });
    const onSettled: Parameters<typeof createBanks>[0]['onSettled'] = (completion) => {
      if (!account.hasLeft()) core.emitToPages('mcp-auth-settled', completion);
    };
    const pushToBox = createBoxPush({ ...deps, account, settings, registry, clock });
    const shared = { account, access, settings, registry, pushToBox };
    return {
      account,
      access,
      pushToBox,
      auth: createConnectorAuthService({
        registry,
        calls,
        loopback,
        fetchProtectedResourceMetadata,
        backendUrl: access.backend.backendUrl,
        validateTokens: exec.validateTokens,
        gates: {
          longSignInWait: gate('orvo_bot_desktop_sign_in_long_wait'),
          signInWaitsOnPluginSetup: gate('tamb_sign_in_wait_on_plugin_setup'),
          newAccountSignInNotReauth: gate('tamb_new_account_sign_in_not_reauth'),
        },
        onSettled,
        report,
        texts: texts.forPages,
        clock,
      }),
      banks: createBanks({ access, onSettled, report, texts: texts.forPages, clock }),
      connectorAccounts: createConnectorAccounts({
        registry,
        calls,
        validateTokens: exec.validateTokens,
        texts: texts.forPages,
      }),
      preferences: createConnectorPreferences({ access }),
      toolPermissions: createToolPermissions({
        ...shared,
        ruleGates: toolRuleGates(accounts.experiments),
        unreset: pendingResets.of(account.scope),
        keepUnreset: pendingResets.keep,
      }),
      setCustomInstructions: createCustomInstructions(shared),
      checkPrivacy: createPrivacyCheck({
        access,
        registry,
        isQuickbooksPrivacyOn: gate('tamb_quickbooks_privacy'),
      }),
    };
  };

  let current: ReturnType<typeof beginFor> | null = null;
  const end = () => {
    current?.auth.dispose();
    current?.banks.dispose();
    current = null;
  };
  const own = () => {
    if (current?.account.hasLeft()) end();
    current ??= beginFor(fenceAccount(settings));
    return current;
  };

  /** An answer for an account that has left meanwhile is withheld. */
  const ofAccount = async <Reply>(ask: (own: ReturnType<typeof beginFor>) => Promise<Reply>) => {
    const asked = own();
    const reply = await ask(asked);
    asked.account.requireHere();
    return reply;
  };

  // Another computer may have changed a rule after the box answered and before the exchange wrote to it.
  const stopFollowingBox = deps.box.hostSettings.onMcpSettingsExchanged(() => {
    ofAccount(({ toolPermissions }) => toolPermissions.adopt()).catch((error: unknown) =>
      reportMcpFailure('rules-after-exchange', error),
    );
  });

  return {
    handlers: [
      {
        authenticateMcpServer: (args) =>
          ofAccount(
            async ({ auth, checkPrivacy }) => (await checkPrivacy(args.serverId)) ?? auth.authenticate(args),
          ),
        cancelMcpAuthentication: ({ authorizationUrl }) =>
          ofAccount(async ({ auth }) => auth.cancel(authorizationUrl)),
        isMcpAuthenticationPending: ({ authorizationUrl }) =>
          ofAccount(async ({ auth }) => auth.isPending(authorizationUrl)),
        renameMcpAccount: (args) => ofAccount(({ connectorAccounts }) => connectorAccounts.rename(args)),
        removeMcpAccount: (args) => ofAccount(({ connectorAccounts }) => connectorAccounts.remove(args)),
        getSharepointSignIn: ({ access }) =>
          ofAccount(({ connectorAccounts }) => connectorAccounts.readSharepoint(access)),

        setMcpCustomInstructions: (args) =>
          ofAccount(({ setCustomInstructions }) => setCustomInstructions(args)),
        setMcpToolPermissions: (args) => ofAccount(({ toolPermissions }) => toolPermissions.save(args)),
        adoptServerMcpToolPermissions: () => ofAccount(({ toolPermissions }) => toolPermissions.adopt()),

        getMcpTeamPopularity: () => ofAccount(({ access }) => readTeamPluginPopularity(access)),
        getMcpPluginLogo: async ({ url }) => (await logos())(url),
      },
      {
        getFinanceOverview: () => ofAccount(({ banks }) => banks.read()),
        startFinanceLink: (args) => ofAccount(({ banks }) => banks.startLink(args)),
        deleteFinanceConnection: ({ connectionId }) => ofAccount(({ banks }) => banks.unlink(connectionId)),
      },
      {
        clearOrvoBotConnectorPreferences: () =>
          ofAccount(({ preferences }) => preferences.clearAlwaysAllowed()),
        getOrvoBotConnectorSharedSpaceAllowlist: () =>
          ofAccount(({ preferences }) => preferences.readSharedSpaces()),
        updateOrvoBotConnectorSharedSpaceAllowlist: (change) =>
          ofAccount(({ preferences }) => preferences.changeSharedSpaces(change)),
        getZellToolAccess: () => ofAccount(({ preferences }) => preferences.readZellToolAccess()),
        setZellToolAccess: ({ access }) =>
          ofAccount(({ preferences }) => preferences.setZellToolAccess(access)),
      },
    ],
    forgetServer({ serverId, name, isNameShared }) {
      const { auth, toolPermissions, pushToBox } = own();
      auth.clearPendingAuthWatchesForServer(serverId);
      skipRefusedSettingsWrite(
        () =>
          settings.deleteMcpCustomInstructionByServerId({
            serverId,
            displayName: name,
            deleteLegacyName: !isNameShared,
          }),
        'mcp-instructions-removal',
      );
      pushToBox({ instructions: [serverId] });
      void toolPermissions.reset(serverId);
    },
    pushToBox: () => own().pushToBox(),
    noteBoxConnected() {
      if (settings.getActiveAccountScope() !== undefined) own().toolPermissions.resumeResets();
    },
    noteOpenedOutside: (url) => current?.auth.noteOpened(url),
    noteAccountDeparted() {
      if (current?.account.hasLeft()) end();
    },
    dispose() {
      stopFollowingBox();
      end();
      loopback.dispose();
    },
  };
}
