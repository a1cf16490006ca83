import type { HandlerContext } from '@connectrpc/connect';
import type { Skill } from '../../contracts/coordinator/skill.ts';
import { parseMcpConfig } from '../../foundation/mcp/mcpConfig.ts';
import {
  AgentPluginsMethods,
  type OrvoBotAgentPluginEntry,
  OrvoBotConnectorType,
} from '../../proto/duzaziru/v1/agent_plugins_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { catalogue, logoOf } from '../mcp/catalogue.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';
import { botIdOf, savedForBot, mayManage, requireIn, requireManager, tellUsers } from './contentAccess.ts';
import {
  credentialFieldsOf,
  needsValuesAlone,
  lendablePlugins,
  listedPlugin,
  type Loan,
  requireLendable,
  takesServiceAccount,
} from './pluginCredentials.ts';
import { botSkillsOf, skillOf } from './skills.ts';
import { startingContentsOf } from './startingContents.ts';

/** Variables may hold keys, so only their names are kept. */
interface Plugin {
  id: string;
  name: string;
  displayName: string;
  description: string;
  variableNames: string[];
  /** The configuration of a server that somebody has described by hand. */
  mcpConfigJson?: string;
  lentBy?: Loan;
}

/** A Bot's own skills count as one of its plugins, and are removed with it. */
const SKILLS_ID = '8999';
const FIRST_INLINE_ID = 9000;

function catalogued(id: string): Plugin {
  const unlisted = { name: `plugin-${id}`, displayName: `Plugin ${id}`, description: '' };
  const { name, displayName, description } = listedPlugin(id) ?? unlisted;
  return { id, name, displayName, description, variableNames: [] };
}

const startingPlugins = (botId: string) => ({
  plugins: startingContentsOf(botId).plugins.map(({ id, ...more }) => ({
    ...catalogued(String(id)),
    ...more,
  })),
  nextId: FIRST_INLINE_ID,
});

const keptOf = (context: HandlerContext, agentId: string) =>
  savedForBot(context, agentId, 'plugins', startingPlugins);

export const pluginsOf = (owner: CloudAccount, botId: string): readonly Plugin[] =>
  owner.keep(`plugins of ${botId}`, () => startingPlugins(botId)).plugins;

const skillsBroughtBy = (plugins: readonly Plugin[]): Skill[] =>
  plugins
    .flatMap(({ id }) => listedPlugin(id)?.skills ?? [])
    .map((skill) => skillOf({ ...skill, body: skill.description }, 'plugin'));

/** All that a Bot can call on, wherever it comes from. Only its own can be changed. */
export const usableSkillsOf = (owner: CloudAccount, botId: string): Skill[] => [
  ...botSkillsOf(owner, botId),
  ...skillsBroughtBy(pluginsOf(owner, botId)),
];

const ownSkillsOf = (context: HandlerContext, agentId: string) =>
  botSkillsOf(callerOf(context), botIdOf(callerOf(context), agentId));

function replyOf(context: HandlerContext, agentId: string, { includesMcpConfig = false } = {}) {
  const viewer = callerOf(context);
  const canManage = mayManage(context, agentId);
  const plugins = keptOf(context, agentId).plugins.map((plugin) => {
    const { id, name, displayName, description, variableNames, mcpConfigJson } = plugin;
    const listed = listedPlugin(id);
    const logoUrl = listed && logoOf(listed);
    const isOfTeam = mcpConfigJson !== undefined || needsValuesAlone(listed);
    return {
      name,
      displayName,
      description,
      // Includes those without values.
      variableNames: listed?.variables ? Object.keys(listed.variables.properties) : variableNames,
      pluginId: BigInt(id),
      ownedByMarketplace: mcpConfigJson === undefined,
      hasConfiguredVariables: variableNames.length > 0,
      connectorType: isOfTeam ? OrvoBotConnectorType.TEAM : OrvoBotConnectorType.USER,
      skills: listed?.skills?.map((skill) => ({ ...skill })) ?? [],
      mcpServerNames: listed?.servers?.map((server) => server.name) ?? [],
      ...(logoUrl && { logoUrl }),
      // The configuration may hold keys, so only those who may change it get it.
      ...(mcpConfigJson && canManage && includesMcpConfig && { mcpConfigJson }),
      ...credentialFieldsOf(viewer, plugin, canManage),
    };
  });
  // The skills' texts are in the list of what the Bot can use.
  const skills = ownSkillsOf(context, agentId).map(({ name, description }) => ({ name, description }));
  const ofSkills = { pluginId: BigInt(SKILLS_ID), name: 'bot-skills', isBotSkills: true, skills };
  return { plugins: skills.length > 0 ? [ofSkills, ...plugins] : plugins };
}

function changed(
  context: HandlerContext,
  { agentId, pluginId }: { agentId: string; pluginId: bigint },
  change: (plugin: Plugin) => void,
) {
  requireManager(context, agentId);
  change(requireIn(keptOf(context, agentId).plugins, ({ id }) => id === String(pluginId)));
  tellUsers(context, agentId, 'bot-skills-changed');
  return replyOf(context, agentId);
}

function idOf({ source }: OrvoBotAgentPluginEntry): string {
  if (source.case === 'configUpdate') return String(source.value.pluginId);
  return source.case === 'pluginId' ? String(source.value) : '0';
}

function pluginOf(entry: OrvoBotAgentPluginEntry, kept: ReturnType<typeof keptOf>): Plugin {
  const { source } = entry;
  if (source.case === 'inline') {
    const { name, displayName, description, mcpConfigJson } = source.value;
    if (kept.plugins.some((plugin) => plugin.name === name))
      throw new Refused('conflict', `There is a server named “${name}” already.`);
    const config = { ...(parseMcpConfig(mcpConfigJson) && { mcpConfigJson }) };
    return { id: String(kept.nextId++), name, displayName, description, variableNames: [], ...config };
  }
  const id = idOf(entry);
  const known = kept.plugins.find((plugin) => plugin.id === id) ?? catalogued(id);
  if (source.case !== 'configUpdate') return known;
  const config = parseMcpConfig(source.value.mcpConfigJson);
  const [name = known.name] = Object.keys(config?.mcpServers ?? {});
  return { ...known, ...(config && { name, displayName: name, mcpConfigJson: source.value.mcpConfigJson }) };
}

export const pluginMethods = backendMethods('OrvoBotService', AgentPluginsMethods, {
  getOrvoBotAgentPlugins: ({ agentId, includeMcpConfig: includesMcpConfig }, context) => ({
    ...replyOf(context, agentId, { includesMcpConfig }),
    delegatedAuthAvailable: true,
    serviceAccountsEnabled: true,
    shareablePluginIds: lendablePlugins(),
    offeredServiceAccountPluginIds: catalogue.filter(takesServiceAccount).map(({ id }) => BigInt(id)),
  }),
  setOrvoBotAgentPlugins({ agentId, plugins }, context) {
    requireManager(context, agentId);
    const kept = keptOf(context, agentId);
    const others = plugins.filter((entry) => idOf(entry) !== SKILLS_ID);
    kept.plugins = others.map((entry) => pluginOf(entry, kept));
    if (others.length === plugins.length) ownSkillsOf(context, agentId).length = 0;
    tellUsers(context, agentId, 'bot-skills-changed');
    return replyOf(context, agentId);
  },
  setOrvoBotAgentPluginVariables: (request, context) =>
    changed(context, request, (plugin) => {
      const kept = request.mergeWithStored && !request.clearServiceAccount ? plugin.variableNames : [];
      plugin.variableNames = [...new Set([...kept, ...Object.keys(request.variables ?? {})])];
      // A service account takes the place of a lent one.
      if (takesServiceAccount(listedPlugin(plugin.id)) && plugin.variableNames.length > 0)
        delete plugin.lentBy;
    }),
  attachOrvoBotAgentDelegatedCredential: (request, context) =>
    changed(context, request, (plugin) => {
      const lender = callerOf(context);
      const { accountKey, acknowledgedWarningVersion } = request;
      requireLendable(lender, plugin, { accountKey, acknowledgedWarningVersion });
      const { userId, firstName, lastName } = lender.identity;
      plugin.lentBy = { userId, name: `${firstName} ${lastName}`.trim(), accountKey };
    }),
  removeOrvoBotAgentDelegatedCredential: (request, context) =>
    changed(context, request, (plugin) => {
      delete plugin.lentBy;
    }),
});
