import type { HandlerContext } from '@connectrpc/connect';
import { lazy } from '../../foundation/lazy.ts';
import { isCommandServer, parseMcpConfig } from '../../foundation/mcp/mcpConfig.ts';
import { DEFAULT_MCP_ACCOUNT_KEY } from '../../foundation/model/connectors/mcpAccountKey.ts';
import { isKeyOf } from '../../foundation/validate/records.ts';
import { ConnectorsMethods, McpServedBy } from '../../proto/duzaziru/v1/connectors_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import type { CloudParts } from '../parts.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';
import {
  type CloudServer,
  installedPluginsOf,
  orvoConnectorsOf,
  ownServersOf,
  redacted,
  serversOf,
  setOwnServers,
} from './accountServers.ts';
import { needsGrant } from './allowedServers.ts';
import { serversOfBot } from './botServers.ts';
import { logoOf } from './catalogue.ts';
import { credentialOf, credentialsOf } from './credentials.ts';
import { isLocked } from './roads.ts';

/** Few who use the cloud ever call a tool, and its client takes a while to load. */
export const executor = lazy(() => import('./executor.ts'));

export function connectorMethods(parts: CloudParts) {
  const serversFor = (account: CloudAccount, agentId: string | undefined) =>
    agentId ? serversOfBot(account, agentId, parts.backendUrl()) : serversOf(account, parts);
  const requireServer = (context: HandlerContext, { serverIdentifier, mcpConfigJson }: ServerName) => {
    const account = callerOf(context);
    const servers = mcpConfigJson ? declaredServers(mcpConfigJson) : serversOf(account, parts);
    const [rowIdentifier, accountKey] = serverIdentifier.split('#');
    const server = servers.find(
      (one) => one.serverIdentifier === rowIdentifier && !isCommandServer(one.config),
    );
    if (!server) throw new Refused('not-found', `The backend runs no server “${serverIdentifier}”.`);
    return { account, server: { ...server, ...(accountKey && { accountKey }) } };
  };

  return backendMethods('DashboardService', ConnectorsMethods, {
    getAvailableMcpServers({ orvoBotAgentId }, context) {
      const account = callerOf(context);
      return { servers: serversFor(account, orvoBotAgentId).map((server) => infoOf(account, server, parts)) };
    },
    getMcpConfig({ redactSecrets }, context) {
      const own = Object.entries(ownServersOf(callerOf(context), parts).byName);
      const servers = own.map(([name, { config }]) => [name, redactSecrets ? redacted(config) : config]);
      return {
        configJson: JSON.stringify({ mcpServers: Object.fromEntries(servers) }),
        serverMetadataByName: Object.fromEntries(own.map(([name, { id }]) => [name, { serverId: id }])),
      };
    },
    setMcpConfig({ configJson, serverIdsByName }, context) {
      const config = parseMcpConfig(configJson);
      if (!config) throw new Refused('invalid', 'The servers’ configuration is invalid.');
      setOwnServers(callerOf(context), parts, { servers: config.mcpServers, idsByName: serverIdsByName });
      return {};
    },
    setOrvoConnectorEnabled({ serverIdentifier, enabled }, context) {
      const kept = orvoConnectorsOf(callerOf(context));
      const off = kept.off.filter((one) => one !== serverIdentifier);
      kept.off = enabled ? off : [...off, serverIdentifier];
      return {};
    },

    async listTambMcpTools({ serverIdentifiers, mcpConfigJson }, context) {
      const account = callerOf(context);
      const asked = mcpConfigJson
        ? declaredServers(mcpConfigJson)
        : serversOf(account, parts).filter((server) => serverIdentifiers.includes(server.serverIdentifier));
      const { listServer } = await executor();
      const listed = asked
        .filter(({ config, isEnabled }) => isEnabled && !isCommandServer(config))
        .flatMap((server) => accountsAt(account, server))
        .map(async (server) => {
          const { tools, serverIdentifier, ...status } = await listServer(account, server);
          const { accountKey } = server;
          return {
            ...status,
            serverIdentifier: accountKey ? `${serverIdentifier}#${accountKey}` : serverIdentifier,
            rowServerIdentifier: serverIdentifier,
            ...(accountKey && { accountLabel: accountKey }),
            tools: tools.map(({ name, description = '', inputSchema, annotations }) => ({
              name,
              description,
              inputSchema: inputSchema as never,
              ...(annotations && { annotations: annotations as never }),
            })),
            servedBy: servedByOf(server),
          };
        });
      return { servers: await Promise.all(listed) };
    },
    async executeTambMcpTool({ toolName, args = {}, ...named }, context) {
      const { account, server } = requireServer(context, named);
      const { callToolForWire } = await executor();
      return callToolForWire(account, server, { name: toolName, args });
    },
    async readTambMcpResource({ uri, ...named }, context) {
      const { account, server } = requireServer(context, named);
      const { readResourceForWire } = await executor();
      return readResourceForWire(account, server, uri);
    },

    validateMcpTokens({ entries }, context) {
      const account = callerOf(context);
      const all = serversOf(account, parts);
      const identifierAt = (url: string) =>
        all.find(({ config }) => !isCommandServer(config) && config.url === url)?.serverIdentifier;
      return {
        entries: entries.flatMap(({ serverUrl, accountKey, serverIdentifier }) => {
          const identifier = serverIdentifier ?? identifierAt(serverUrl);
          if (identifier === undefined) return [];
          const [server = ''] = identifier.split('#');
          const hasValidToken = credentialOf(account, server, accountKey) !== undefined;
          return [{ serverUrl, accountKey, serverIdentifier: identifier, hasValidToken }];
        }),
      };
    },
  });
}

/** Gives the server once for each account, when the user has signed in to several. */
function accountsAt(account: CloudAccount, server: CloudServer): CloudServer[] {
  const keys = credentialsOf(account)
    .all.filter((one) => one.serverIdentifier === server.serverIdentifier)
    .map(({ accountKey }) => accountKey);
  const isNamed = keys.some((key) => key !== DEFAULT_MCP_ACCOUNT_KEY);
  return isNamed ? keys.map((accountKey) => ({ ...server, accountKey })) : [server];
}

interface ServerName {
  serverIdentifier: string;
  mcpConfigJson?: string | undefined;
}

/** Reads the servers that the call declares for a Bot. */
function declaredServers(configJson: string): CloudServer[] {
  const config = parseMcpConfig(configJson);
  if (!config) throw new Refused('invalid', 'The servers’ configuration is invalid.');
  return Object.entries(config.mcpServers).map(([name, declared]) => ({
    id: 0,
    name,
    serverIdentifier: name,
    config: declared,
    isEnabled: true,
  }));
}

const servedByOf = ({ isServedByOrvo }: CloudServer) =>
  isServedByOrvo ? McpServedBy.ORVO : McpServedBy.UNSPECIFIED;

function infoOf(account: CloudAccount, server: CloudServer, parts: CloudParts) {
  const { id, name, serverIdentifier, config, plugin, isServedByOrvo, isEnabled } = server;
  const credentials = credentialsOf(account).all.filter((one) => one.serverIdentifier === serverIdentifier);
  const installed = installedPluginsOf(account, parts).all.find((one) => one.pluginId === plugin?.id);
  const required = plugin?.variables?.required;
  const isMissing = (key: unknown) => typeof key === 'string' && !isKeyOf(installed?.variables ?? {}, key);
  const logoUrl = plugin && logoOf(plugin);
  const isOfTeam = plugin?.team !== undefined;
  return {
    id,
    name,
    serverIdentifier,
    enabled: isEnabled,
    needsGrant: needsGrant(account, server),
    servedBy: servedByOf(server),
    ...(isCommandServer(config)
      ? { type: 'stdio', command: config.command, args: config.args ?? [] }
      : {
          type: config.type ?? 'http',
          url: config.url,
          hasStaticCredentialHeaders: Object.keys(config.headers ?? {}).length > 0,
          // Left out for a server that asks for no token.
          ...((credentials.length > 0 || isLocked(config.url)) && {
            userHasAccessToken: credentials.some(({ accountKey }) => accountKey === DEFAULT_MCP_ACCOUNT_KEY),
          }),
        }),
    accounts: credentials.map(({ accountKey, accountEmail }) => ({
      accountKey,
      serverIdentifier: `${serverIdentifier}#${accountKey}`,
      userHasAccessToken: true,
      ...(accountEmail && { accountEmail }),
    })),
    ...(plugin && {
      pluginId: BigInt(plugin.id),
      pluginDisplayName: plugin.displayName,
      pluginTeam: isOfTeam,
      isTeamServer: isOfTeam,
      isRequired: plugin.team?.isRequired ?? false,
      managedByTeamPluginPolicy: plugin.team?.isRequired ?? false,
      needsPluginSetup: Array.isArray(required) && required.some(isMissing),
      dataCenters: [...(plugin.dataCenters ?? [])],
    }),
    ...(logoUrl && { logoUrl }),
    ...(server.codeHost && { mivrenScmProvider: server.codeHost }),
    ...(isServedByOrvo && { credentialIsMivrenAccount: false, singleAccount: true }),
  };
}
