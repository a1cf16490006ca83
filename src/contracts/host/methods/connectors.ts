import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import { parseSlackThreadRef } from '../../../foundation/model/connectors/slackThread.ts';
import {
  agentId,
  choice,
  flag,
  nonBlankText,
  nonEmptyText,
  number,
  sessionId,
  text,
} from '../../../foundation/validate/namedValidators.ts';
import { payloadRead } from '../../../foundation/validate/payload.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import {
  rpcArray,
  rpcLiteral,
  rpcObject,
  rpcOptional,
  rpcRecord,
} from '../../../foundation/validate/rpcValidator.ts';
import { rpcVariants } from '../../../foundation/validate/rpcVariants.ts';
import type {
  BotMcpServers,
  EffectivePlugin,
  FinanceLinkStart,
  McpAuthenticateResult,
  McpCatalog,
  McpListingState,
  McpServerTool,
  RemoveServerOutcome,
  SharepointAccess,
} from '../connectors.ts';
import type { FinanceOverview } from '../finance.ts';
import { setupValue } from '../setupValue.ts';
import type { TeamsTeamEnablement } from '../teamsApp.ts';

const slackThread = payloadRead('Slack thread with team, channel, and threadTs ids', (value) => {
  if (!isUnknownRecord(value)) return null;
  const part = (name: string) => (typeof value[name] === 'string' ? value[name] : undefined);
  return parseSlackThreadRef({ team: part('team'), channel: part('channel'), threadTs: part('threadTs') });
});

/** Some makers offer several connectors that a user can connect in one go. */
const connectorSuite = rpcVariants('kind', {
  capable: {},
  selection: {
    selection: rpcObject({
      suiteId: choice('google_workspace', 'microsoft_365'),
      memberPluginIds: rpcArray(text),
    }),
  },
});

/** Where in the app a sign-in began. */
const origin = {
  entryPoint: rpcOptional(
    choice('chat_card', 'marketplace', 'plugin_detail', 'yours_tab', 'settings', 'deep_link', 'other'),
  ),
  cardId: rpcOptional(text),
  cardAgentId: rpcOptional(agentId),
};

const forBot = { orvoBotAgentId: rpcOptional(agentId), orvoBotSessionId: rpcOptional(sessionId) };

const toolPermissionLevels = ['auto_review', 'always_allow', 'needs_approval'] as const;
const toolPermission = choice(...toolPermissionLevels);

const serverId = text;
const pluginId = text;
const deferListing = rpcOptional(flag);

export const connectorMethods = {
  getMcpState: rpcMethod<McpListingState>().noArgs,
  /** A sign-in that servers use was made or ended elsewhere, so what was last seen of them no longer holds. */
  noteMcpCredentialsChanged: rpcMethod().noArgs,
  getOrvoBotAgentMcpServers: rpcMethod<BotMcpServers>().args({ agentId, sessionId: rpcOptional(sessionId) }),
  addMcpServer: rpcMethod<McpListingState>().args({ name: text, configJson: text }),
  removeMcpServer: rpcMethod<RemoveServerOutcome>().args({ serverId }),
  setOrvoConnectorEnabled: rpcMethod<McpListingState>().args({ serverId, enabled: flag }),
  setMcpCustomInstructions: rpcMethod<McpListingState>().args({ serverId, instructions: text }),

  // Signing in
  authenticateMcpServer: rpcMethod<McpAuthenticateResult>().args({
    serverId,
    accountKey: rpcOptional(text),
    forceReauth: rpcOptional(flag),
    ...forBot,
    ...origin,
    microsoftAccountType: rpcOptional(choice('work', 'personal', 'work-default')),
    dataCenter: rpcOptional(text),
    shareWithBot: rpcOptional(rpcObject({ agentId, pluginId, acknowledgedWarningVersion: number })),
    slackThread: rpcOptional(slackThread),
    connectorSuite: rpcOptional(connectorSuite),
  }),
  cancelMcpAuthentication: rpcMethod().args({ authorizationUrl: text }),
  /** Whether this run of the app still waits for the browser to come back from there. */
  isMcpAuthenticationPending: rpcMethod<boolean>().args({ authorizationUrl: text }),
  renameMcpAccount: rpcMethod<McpListingState>().args({ serverId, accountKey: text, newAccountKey: text }),
  removeMcpAccount: rpcMethod<McpListingState>().args({ serverId, accountKey: text, ...forBot }),
  getSharepointSignIn: rpcMethod<SharepointAccess>().args({ access: choice('read', 'write') }),

  // What Bots may do with the tools
  listMcpServerTools: rpcMethod<McpServerTool[]>().args({
    serverId,
    demand: rpcOptional(rpcLiteral('background')),
  }),
  setMcpToolPermissions: rpcMethod().args({
    serverId: nonBlankText,
    tools: rpcRecord(choice(...toolPermissionLevels, 'blocked')),
    reads: rpcOptional(toolPermission),
    writes: rpcOptional(toolPermission),
  }),
  adoptServerMcpToolPermissions: rpcMethod().noArgs,

  // The marketplace
  getMcpCatalog: rpcMethod<McpCatalog>().noArgs,
  refreshMcpCatalog: rpcMethod<McpCatalog>().noArgs,
  /** How many of the team have each plugin. */
  getMcpTeamPopularity: rpcMethod<Record<string, number>>().noArgs,
  /** Gives the logo as a data address. */
  getMcpPluginLogo: rpcMethod<string | null>().args({ url: text }),
  countBlockedCatalogPlugins: rpcMethod().args({
    stage: choice('impression', 'connect_click'),
    pluginIds: rpcArray(text),
  }),
  getEffectivePlugins: rpcMethod<EffectivePlugin[]>().noArgs,
  installEntry: rpcMethod<McpListingState>().args({
    entryId: text,
    values: rpcOptional(rpcRecord(setupValue)),
    hasTeamConfiguredVariables: rpcOptional(flag),
    omitsSecretFields: rpcOptional(flag),
    deferListing,
  }),
  updatePluginInstall: rpcMethod<McpListingState>().args({
    pluginId,
    values: rpcRecord(setupValue),
    mergeWithStored: rpcOptional(flag),
  }),
  uninstallPlugin: rpcMethod<RemoveServerOutcome>().args({ pluginId, deferListing }),
  reconcileUnpublishedPlugin: rpcMethod<McpListingState>().args({ pluginId }),

  // Banks
  getFinanceOverview: rpcMethod<FinanceOverview>().noArgs,
  startFinanceLink: rpcMethod<FinanceLinkStart>().args({ repairLinkedBank: rpcOptional(flag), ...origin }),
  deleteFinanceConnection: rpcMethod().args({ connectionId: text }),
};

const slackTeamId = nonEmptyText;

export interface SlackLinkedWorkspace {
  slackTeamId: string;
  displayName: string;
  /** `connected`, `needs_reconnect`, `restricted` to another team, or what a later backend says. */
  status: string;
  /** When the account was linked, in milliseconds. */
  linkedAt: number;
  /** How many routines listen there. */
  routineCount: number;
  hasMoreRoutines: boolean;
}

/** The user's own accounts at services that routines listen to. */
export const workspaceMethods = {
  isSlackLinked: rpcMethod<boolean>().noArgs,
  getSlackLinkUrl: rpcMethod<{ url: string }>().noArgs,
  listSlackLinkedWorkspaces: rpcMethod<{
    workspaces: SlackLinkedWorkspace[];
    /** Null when the team lets its members link. */
    teamEnablement: TeamsTeamEnablement | null;
  }>().noArgs,
  unlinkSlackWorkspace: rpcMethod().args({ slackTeamId }),
  getSlackReconnectUrl: rpcMethod<{ url: string }>().args({ slackTeamId }),
  setAutomationSlackWorkspace: rpcMethod().args({
    agentId,
    automationId: nonEmptyText,
    slackTeamId,
  }),
  disconnectScmConnection: rpcMethod().args({ platform: nonEmptyText }),
};
