import { BOT_CONTENT_REFUSALS, type BotPluginListing } from '../../../contracts/host/botContents.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { AgentPluginsMethods } from '../../../proto/duzaziru/v1/agent_plugins_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { type BotClientDeps, botClient } from '../clients/botClient.ts';
import { withRefusalCode } from '../clients/refusals.ts';
import { withLoanRefusal } from './loanRefusals.ts';
import { pluginsOf } from './pluginRecords.ts';

const PluginsService = serviceOf('duzaziru.v1.OrvoBotService', AgentPluginsMethods);

const written = async (call: Promise<Parameters<typeof pluginsOf>[0]>) =>
  pluginsOf(await withRefusalCode(BOT_CONTENT_REFUSALS.plugin)(call));

const withWireId = <Named extends { pluginId: string }>({ pluginId, ...rest }: Named) => ({
  ...rest,
  pluginId: BigInt(pluginId),
});

function wireSourceOf(entry: ArgsOf<'setOrvoBotAgentPlugins'>['plugins'][number]) {
  if (entry.kind === 'plugin') return { case: 'pluginId', value: BigInt(entry.pluginId) } as const;
  if (entry.kind === 'config-update') return { case: 'configUpdate', value: withWireId(entry) } as const;
  return { case: 'inline', value: entry } as const;
}

/** The plugins of a Bot on the server, and the credentials that they run with. */
export function createPluginsClient(deps: BotClientDeps) {
  const { service, callOptions } = botClient(PluginsService, deps);
  return {
    async list(agentId: string): Promise<BotPluginListing> {
      const reply = await service().getOrvoBotAgentPlugins({ agentId, includeMcpConfig: true }, callOptions);
      return {
        ...pluginsOf(reply),
        serviceAccountsEnabled: reply.serviceAccountsEnabled ?? null,
        delegatedAuthAvailable: reply.delegatedAuthAvailable ?? null,
        shareablePluginIds: reply.shareablePluginIds.map(String),
        offeredServiceAccountPluginIds: reply.offeredServiceAccountPluginIds.map(String),
      };
    },
    /** A plugin that isn't among the entries is removed. */
    set({ agentId, plugins: entries }: ArgsOf<'setOrvoBotAgentPlugins'>) {
      const plugins = entries.map((entry) => ({ source: wireSourceOf(entry) }));
      return written(service().setOrvoBotAgentPlugins({ agentId, plugins }, callOptions));
    },
    setVariables: (change: ArgsOf<'setOrvoBotAgentPluginVariables'>) =>
      written(service().setOrvoBotAgentPluginVariables(withWireId(change), callOptions)),
    attachDelegatedCredential: (loan: ArgsOf<'attachOrvoBotAgentDelegatedCredential'>) =>
      written(
        withLoanRefusal(service().attachOrvoBotAgentDelegatedCredential(withWireId(loan), callOptions)),
      ),
    removeDelegatedCredential: (loan: ArgsOf<'removeOrvoBotAgentDelegatedCredential'>) =>
      written(service().removeOrvoBotAgentDelegatedCredential(withWireId(loan), callOptions)),
  };
}
