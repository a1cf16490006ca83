import { randomUUID } from 'node:crypto';
import { isCommandServer } from '../../foundation/mcp/mcpConfig.ts';
import { SHAREPOINT_IDENTIFIERS } from '../../foundation/mcp/serverIds.ts';
import {
  type CheckHttpMcpStatusRequest,
  ConnectorsMethods,
  ConnectorSuite,
  ConnectorSuiteMemberOutcome,
  McpServedBy,
} from '../../proto/duzaziru/v1/connectors_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { type CloudServer, installedPluginsOf, serversOf, serversOfPlugin } from '../mcp/accountServers.ts';
import { allowServer, needsGrant } from '../mcp/allowedServers.ts';
import { refuseOwnersSession, type ServerScope, serversOfBot } from '../mcp/botServers.ts';
import { catalogue, type CataloguePlugin } from '../mcp/catalogue.ts';
import { executor } from '../mcp/connectorMethods.ts';
import { credentialOf, dropCredential, storeCredential } from '../mcp/credentials.ts';
import { addressOfRoad } from '../mcp/roads.ts';
import type { CloudParts } from '../parts.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';
import type { Consents } from './consents.ts';
import { shareWithBot } from './sharedSignIn.ts';

interface SignIn {
  account: CloudAccount;
  serverIdentifier: string;
  accountKey: string;
  /** Plugins that the same sign-in connects. */
  suite: readonly CataloguePlugin[];
  request: CheckHttpMcpStatusRequest;
}

/** The sign-ins that the backend keeps for the account's connectors. */
export function signInMethods(parts: CloudParts, consents: Consents) {
  const begun = new Map<string, SignIn>();

  const requireServer = (
    account: CloudAccount,
    id: number,
    identifier: string,
    scope: ServerScope,
  ): CloudServer => {
    refuseOwnersSession(account, scope);
    const { orvoBotAgentId } = scope;
    const ofBot = orvoBotAgentId ? serversOfBot(account, orvoBotAgentId, parts.backendUrl()) : [];
    const all = [...serversOf(account, parts), ...ofBot, ...sharepointServers(parts.backendUrl())];
    const server = all.find((one) => (id > 0 ? one.id === id : one.serverIdentifier === identifier));
    if (!server || isCommandServer(server.config))
      throw new Refused('not-found', 'There is no such connector to sign in to.');
    return server;
  };

  /** Installs the plugin if needed, and signs in to its servers. */
  const connectMember = ({ account, accountKey }: SignIn, plugin: CataloguePlugin) => {
    const installed = installedPluginsOf(account, parts);
    if (!installed.all.some(({ pluginId }) => pluginId === plugin.id))
      installed.all.push({ pluginId: plugin.id, variables: {} });
    for (const { serverIdentifier } of serversOfPlugin(plugin, parts.backendUrl()))
      storeCredential(account, {
        serverIdentifier,
        accountKey,
        token: randomUUID(),
        accountEmail: account.identity.email,
      });
    return { pluginId: BigInt(plugin.id), outcome: ConnectorSuiteMemberOutcome.CONNECTED };
  };

  return backendMethods('DashboardService', ConnectorsMethods, {
    async checkHttpMcpStatus(request, context) {
      const account = callerOf(context);
      const { serverIds, serverIdentifiers, accountKey, forceReauth, oauthRedirectUri, statusOnly } = request;
      const server = requireServer(account, serverIds[0] ?? 0, serverIdentifiers[0] ?? '', request);
      const { serverIdentifier, id, name, plugin } = server;
      const hasValidToken = credentialOf(account, serverIdentifier, accountKey) !== undefined;
      const { listServer } = await executor();
      const listed = await listServer(account, server);
      const status = {
        id,
        serverIdentifier,
        servedBy: server.isServedByOrvo ? McpServedBy.ORVO : McpServedBy.UNSPECIFIED,
        isAvailable: listed.status !== 'error',
        hasValidToken,
        ...(listed.status === 'error' && { error: listed.statusDetail ?? 'The server can’t be reached.' }),
      };
      if (listed.status === 'error' || statusOnly) return { statuses: [status] };
      // A connected server needs no sign-in, only the user's permission.
      if (listed.status === 'connected' && needsGrant(account, server))
        return { statuses: [{ ...status, hasValidToken: true }] };
      // Some servers need no sign-in.
      const isOpen = listed.status === 'connected' && !hasValidToken && accountKey === 'default';
      if (!forceReauth && (isOpen || hasValidToken)) return { statuses: [{ ...status, signedIn: isOpen }] };
      if (plugin?.dataCenters && !plugin.dataCenters.some((one) => one.id === request.dataCenter))
        throw new Refused('invalid', 'This service keeps no accounts there.');
      const { stateId, url } = consents.ask({ name, redirectUri: oauthRedirectUri });
      const chosen = request.connectorSuite?.memberPluginIds ?? [];
      const members = server.plugin?.isInSuite ? catalogue.filter(({ isInSuite }) => isInSuite) : [];
      const suite = members.filter((member) => chosen.includes(BigInt(member.id)));
      begun.set(stateId, { account, serverIdentifier, accountKey, suite, request });
      const connectorSuiteOffer = {
        suiteId: ConnectorSuite.GOOGLE_WORKSPACE,
        memberPluginIds: members.map((member) => BigInt(member.id)),
      };
      const isOffered = request.connectorSuiteCapable === true && members.length > 1;
      return {
        statuses: [
          { ...status, requiresAuth: true, authUrl: url, ...(isOffered && { connectorSuiteOffer }) },
        ],
      };
    },
    completeMcpOAuth({ stateId, outcome }, context) {
      const signIn = begun.get(stateId);
      if (signIn?.account !== callerOf(context)) throw new Refused('not-found', 'This sign-in isn’t yours.');
      if (outcome.case !== 'code' || !consents.isApproved(stateId, outcome.value))
        throw new Refused('invalid', 'The provider doesn’t know this code.');
      const { account, serverIdentifier, accountKey, suite, request } = signIn;
      // The app repeats this call when the answer is lost.
      if (!credentialOf(account, serverIdentifier, accountKey)?.token.startsWith(stateId))
        storeCredential(account, {
          serverIdentifier,
          accountKey,
          token: `${stateId}.${randomUUID()}`,
          accountEmail: account.identity.email,
        });
      allowServer(account, serverIdentifier);
      shareWithBot(request, context);
      return { accountKey, connectorSuiteResult: suite.map((plugin) => connectMember(signIn, plugin)) };
    },
    renameMcpOAuthAccount({ serverId, accountKey, newAccountKey, ...scope }, context) {
      const account = callerOf(context);
      const { serverIdentifier } = requireServer(account, serverId, '', scope);
      const credential = credentialOf(account, serverIdentifier, accountKey);
      if (!credential) throw new Refused('not-found', 'There is no such account.');
      if (credentialOf(account, serverIdentifier, newAccountKey))
        throw new Refused('conflict', 'That name is taken.');
      dropCredential(account, serverIdentifier, accountKey);
      storeCredential(account, { ...credential, accountKey: newAccountKey });
      return {};
    },
    deleteMcpOAuthAccount({ serverId, serverIdentifier: named = '', accountKey, ...scope }, context) {
      const account = callerOf(context);
      dropCredential(account, requireServer(account, serverId, named, scope).serverIdentifier, accountKey);
      return {};
    },
  });
}

/** Everybody has these servers, but no listing shows them. */
const sharepointServers = (backendUrl: string): CloudServer[] =>
  Object.values(SHAREPOINT_IDENTIFIERS).map((serverIdentifier) => ({
    id: 0,
    name: 'SharePoint',
    serverIdentifier,
    config: { url: addressOfRoad('locked', { backendUrl, name: serverIdentifier }) },
    isServedByOrvo: true,
    isEnabled: true,
  }));
