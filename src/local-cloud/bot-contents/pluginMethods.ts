import type { HandlerContext } from '@connectrpc/connect';
import {
  AgentPluginsMethods,
  type OrvoBotAgentPluginEntry,
  OrvoBotDelegatedCredentialState,
  OrvoBotPluginCredentialAction as Action,
  OrvoBotPluginCredentialSource as Source,
} from '../../proto/duzaziru/v1/agent_plugins_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { catalogue } from '../mcp/catalogue.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { keptOfBot, requireIn, requireManager } from './keptOfBot.ts';

/** Variables and configurations may hold keys, so only the variables' names are kept. */
interface Plugin {
  id: string;
  name: string;
  displayName: string;
  description: string;
  variableNames: string[];
  isLent: boolean;
}

const FIRST_INLINE_ID = 9000;

const noPlugins = () => ({ plugins: [] as Plugin[], nextId: FIRST_INLINE_ID });

const keptOf = (context: HandlerContext, agentId: string) =>
  keptOfBot(context, agentId, 'plugins', noPlugins);

export const pluginsOf = (owner: CloudAccount, botId: string): readonly Plugin[] =>
  owner.keep(`plugins of ${botId}`, noPlugins).plugins;

function replyOf(context: HandlerContext, agentId: string) {
  const delegatedCredential = {
    delegatorDisplayName: callerOf(context).identity.firstName,
    delegatorIsViewer: true,
    state: OrvoBotDelegatedCredentialState.ACTIVE,
  };
  const plugins = keptOf(context, agentId).plugins.map(({ id, isLent, ...plugin }) => ({
    ...plugin,
    pluginId: BigInt(id),
    hasConfiguredVariables: plugin.variableNames.length > 0,
    credentialSource: isLent ? Source.DELEGATED : Source.PER_USER,
    credentialAllowedActions: [isLent ? Action.REMOVE_CREDENTIAL : Action.USE_DELEGATED_AUTH],
    ...(isLent && { delegatedCredential }),
  }));
  return { plugins };
}

function changed(
  context: HandlerContext,
  { agentId, pluginId }: { agentId: string; pluginId: bigint },
  change: (plugin: Plugin) => Partial<Plugin>,
) {
  requireManager(context, agentId);
  const plugin = requireIn(keptOf(context, agentId).plugins, ({ id }) => id === String(pluginId));
  Object.assign(plugin, change(plugin));
  return replyOf(context, agentId);
}

function pluginOf({ source }: OrvoBotAgentPluginEntry, kept: ReturnType<typeof keptOf>): Plugin {
  const unset = { variableNames: [], isLent: false };
  if (source.case === 'inline') {
    const { name, displayName, description } = source.value;
    return { id: String(kept.nextId++), name, displayName, description, ...unset };
  }
  const id = String(source.case === 'configUpdate' ? source.value.pluginId : (source.value ?? 0));
  const known = kept.plugins.find((plugin) => plugin.id === id);
  if (known) return known;
  const unlisted = { name: `plugin-${id}`, displayName: `Plugin ${id}`, description: '' };
  const { name, displayName, description } = catalogue.find((plugin) => String(plugin.id) === id) ?? unlisted;
  return { id, name, displayName, description, ...unset };
}

export const pluginMethods = backendMethods('OrvoBotService', AgentPluginsMethods, {
  getOrvoBotAgentPlugins: ({ agentId }, context) => ({
    ...replyOf(context, agentId),
    delegatedAuthAvailable: true,
  }),
  setOrvoBotAgentPlugins({ agentId, plugins }, context) {
    requireManager(context, agentId);
    const kept = keptOf(context, agentId);
    kept.plugins = plugins.map((entry) => pluginOf(entry, kept));
    return replyOf(context, agentId);
  },
  setOrvoBotAgentPluginVariables: (request, context) =>
    changed(context, request, ({ variableNames }) => ({
      variableNames: [
        ...new Set([
          ...(request.mergeWithStored ? variableNames : []),
          ...Object.keys(request.variables ?? {}),
        ]),
      ],
    })),
  attachOrvoBotAgentDelegatedCredential: (request, context) =>
    changed(context, request, () => ({ isLent: true })),
  removeOrvoBotAgentDelegatedCredential: (request, context) =>
    changed(context, request, () => ({ isLent: false })),
});
