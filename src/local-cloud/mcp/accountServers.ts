import { type McpServerConfig, mcpServerConfig, isCommandServer } from '../../foundation/mcp/mcpConfig.ts';
import { isSameMcpServer } from '../../foundation/mcp/sameServer.ts';
import { CODE_HOSTS, type CodeHost, codeHostName } from '../../foundation/model/connectors/codeHosts.ts';
import { codeHostsOf } from '../integrations/codeHosts.ts';
import type { CloudParts } from '../parts.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';
import { teamsOf } from '../world/teams.ts';
import { catalogue, type CataloguePlugin, configOf } from './catalogue.ts';
import { addressOfRoad } from './roads.ts';

/** A server as the backend knows it, secrets and all. */
export interface CloudServer {
  /** 0 for what the product itself serves. */
  id: number;
  name: string;
  serverIdentifier: string;
  /** Which of the user's accounts there; the default one when left out. */
  accountKey?: string;
  config: McpServerConfig;
  plugin?: CataloguePlugin;
  isServedByOrvo?: boolean;
  /** The user's code is reached through it. */
  codeHost?: CodeHost;
  isEnabled: boolean;
}

interface OwnServer {
  id: number;
  config: McpServerConfig;
}

interface Installed {
  pluginId: number;
  variables: Record<string, unknown>;
}

type ServerParts = Pick<CloudParts, 'habits' | 'backendUrl'>;

const FIRST_OWN_ID = 500;
/** The plugins that an everyday user has. Two of them still wait for a sign-in. */
const EVERYDAY_PLUGINS = ['github', 'almanac', 'calendar', 'drive', 'workbench'];

export const ownServersOf = (account: CloudAccount, { habits, backendUrl }: ServerParts) =>
  account.keep('mcp servers', () => {
    const url = addressOfRoad('open', { backendUrl: backendUrl(), name: 'sample-tools' });
    const isEveryday = habits.newAccounts.bots === 'everyday';
    const byName: Record<string, OwnServer> = isEveryday
      ? { 'Sample tools': { id: FIRST_OWN_ID, config: { url } } }
      : {};
    return { byName, nextId: FIRST_OWN_ID + 1 };
  });

export const installedPluginsOf = (account: CloudAccount, { habits }: Pick<ServerParts, 'habits'>) =>
  account.keep('installed plugins', () => ({
    all: catalogue
      .filter(({ name }) => habits.newAccounts.bots === 'everyday' && EVERYDAY_PLUGINS.includes(name))
      .map(({ id }): Installed => ({ pluginId: id, variables: {} })),
  }));

export const orvoConnectorsOf = (account: CloudAccount) =>
  account.keep('orvo connectors', () => ({ off: [] as string[] }));

export const isOfUsersTeam = (account: CloudAccount, { team }: CataloguePlugin): boolean =>
  !team || teamsOf(account).all.some(({ id }) => id === team.id);

/** The plugins installed by the user, or by a team for all its members. */
export function effectivePluginsOf(account: CloudAccount, parts: ServerParts): CataloguePlugin[] {
  const installed = installedPluginsOf(account, parts).all;
  return catalogue.filter(
    (plugin) =>
      isOfUsersTeam(account, plugin) &&
      (plugin.team?.isRequired || installed.some(({ pluginId }) => pluginId === plugin.id)),
  );
}

export const serversOfPlugin = (plugin: CataloguePlugin, backendUrl: string): CloudServer[] =>
  (plugin.servers ?? []).map((server, at) => ({
    id: plugin.id * 10 + at,
    name: plugin.displayName,
    serverIdentifier: server.serverIdentifier ?? `plugin-${plugin.name}-${server.name}`,
    config: configOf(server, backendUrl),
    plugin,
    isEnabled: true,
  }));

/** All servers that the account's Bots may use: the user's own, those of plugins, and the product's. */
export function serversOf(account: CloudAccount, parts: ServerParts): CloudServer[] {
  const backendUrl = parts.backendUrl();
  const own = Object.entries(ownServersOf(account, parts).byName).map(([name, { id, config }]) => ({
    id,
    name,
    serverIdentifier: `user-${id}`,
    config,
    isEnabled: true,
  }));
  const plugins = effectivePluginsOf(account, parts).flatMap((plugin) => serversOfPlugin(plugin, backendUrl));
  const isEveryday = parts.habits.newAccounts.bots === 'everyday';
  const tailnets = plugins.some(({ plugin }) => plugin?.name === 'tailscale')
    ? companyTailnets(account, backendUrl)
    : [];
  const codeHosts = codeHostServersOf(account, backendUrl);
  return [
    ...own,
    ...plugins,
    ...tailnets,
    ...codeHosts,
    ...(isEveryday ? [contactsOf(account, backendUrl)] : []),
  ];
}

/** Which private networks the account's teams have, and which one its box reaches by name. */
export const tailnetsOf = (account: CloudAccount) =>
  account.keep('tailnets', () => ({
    byTeam: {} as Record<number, string[]>,
    active: { choice: { case: 'personal', value: true } } as CloudActiveTailnet,
  }));

export interface CloudActiveTailnet {
  choice: { case: 'personal'; value: boolean } | { case: 'teamId'; value: number };
  personalAccountKey?: string;
  magicDnsSuffix?: string;
}

const companyTailnets = (account: CloudAccount, backendUrl: string): CloudServer[] =>
  Object.entries(tailnetsOf(account).byTeam).flatMap(([teamId, suffixes]) =>
    suffixes.map((suffix, at) => ({
      id: 90_000 + Number(teamId) * 10 + at,
      name: suffix,
      serverIdentifier: `tailnet-of-company-${suffix}`,
      config: { url: addressOfRoad('open', { backendUrl, name: suffix }) },
      isEnabled: true,
    })),
  );

const codeHostServersOf = (account: CloudAccount, backendUrl: string): CloudServer[] =>
  CODE_HOSTS.flatMap((codeHost, at) =>
    codeHostsOf(account)[codeHost]
      ? {
          id: 95_000 + at,
          name: codeHostName(codeHost),
          serverIdentifier: `code-host-${codeHost}`,
          config: { url: addressOfRoad('open', { backendUrl, name: codeHost }) },
          codeHost,
          isEnabled: true,
        }
      : [],
  );

const CONTACTS = 'user-contacts-orvo';

const contactsOf = (account: CloudAccount, backendUrl: string): CloudServer => ({
  id: 0,
  name: 'Contacts',
  serverIdentifier: CONTACTS,
  config: { url: addressOfRoad('open', { backendUrl, name: 'contacts' }) },
  isServedByOrvo: true,
  isEnabled: !orvoConnectorsOf(account).off.includes(CONTACTS),
});

const REDACTED = '********';
type Texts = Readonly<Record<string, string>>;

/** Hides values, but keeps their names. */
export function redacted(config: McpServerConfig): McpServerConfig {
  const hide = (texts: Texts) => Object.fromEntries(Object.keys(texts).map((name) => [name, REDACTED]));
  if (isCommandServer(config)) return { ...config, ...(config.env && { env: hide(config.env) }) };
  const { headers, auth } = config;
  return {
    ...config,
    ...(headers && { headers: hide(headers) }),
    ...(auth && { auth: { ...auth, ...(auth.CLIENT_SECRET && { CLIENT_SECRET: REDACTED }) } }),
  };
}

/** Puts the stored values back in place of hidden ones, but only for the same server. */
function unredacted(config: McpServerConfig, stored: McpServerConfig | undefined): McpServerConfig {
  if (!JSON.stringify(config).includes(`"${REDACTED}"`)) return config;
  if (!stored || !isSameMcpServer(stored, config))
    throw new Refused('invalid', 'A hidden value can’t be taken to another server. Enter it again.');
  const show = (texts: Texts, known: Texts = {}) =>
    Object.fromEntries(
      Object.entries(texts).map(([name, value]) => [name, value === REDACTED ? (known[name] ?? '') : value]),
    );
  if (isCommandServer(config))
    return {
      ...config,
      ...(config.env && { env: show(config.env, isCommandServer(stored) ? stored.env : {}) }),
    };
  const before = isCommandServer(stored) ? undefined : stored;
  const { headers, auth } = config;
  return {
    ...config,
    ...(headers && { headers: show(headers, before?.headers) }),
    ...(auth && {
      auth:
        auth.CLIENT_SECRET === REDACTED && before?.auth?.CLIENT_SECRET
          ? { ...auth, CLIENT_SECRET: before.auth.CLIENT_SECRET }
          : auth,
    }),
  };
}

/** Replaces all of the user's own servers. Those that come with their id keep it, and their secrets. */
export function setOwnServers(
  account: CloudAccount,
  parts: ServerParts,
  { servers, idsByName }: { servers: Record<string, unknown>; idsByName: Readonly<Record<string, number>> },
): void {
  const kept = ownServersOf(account, parts);
  const stored = Object.values(kept.byName);
  const next = Object.entries(servers).map(([name, entry]): [string, OwnServer] => {
    const checked = mcpServerConfig.check(entry, [name]);
    if (!checked.ok) throw new Refused('invalid', `“${name}” has an invalid configuration.`);
    const known = stored.find(({ id }) => id === idsByName[name]) ?? kept.byName[name];
    return [name, { id: known?.id ?? kept.nextId++, config: unredacted(checked.value, known?.config) }];
  });
  kept.byName = Object.fromEntries(next);
}
