import type { BotPlugin, BotPlugins } from '../../../contracts/host/botContents.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { createKeyedTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { changedElsewhere } from '../changedElsewhere.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { createKeyedResource } from '../reads/keyedResource.ts';
import { withLostWriteCheck } from '../reads/withLostWriteCheck.ts';
import { text } from './messages.ts';

export type PluginEntry = ArgsOf<'setOrvoBotAgentPlugins'>['plugins'][number];

/** Returns all plugins that the Bot is to have, given those that it has now. What is left out is removed. */
export type PluginEdit = (linked: readonly BotPlugin[]) => PluginEntry[];

/**
 * A plugin made from one of the user's servers has no id before it is written, and a changed one may differ in form.
 */
const isListOf = (wanted: readonly PluginEntry[], listed: readonly BotPlugin[]): boolean =>
  wanted.length === listed.length &&
  wanted.every((entry) =>
    listed.some((plugin) =>
      entry.kind === 'plugin'
        ? plugin.pluginId === entry.pluginId
        : plugin.mcpConfigJson === entry.mcpConfigJson,
    ),
  );

/** The plugins that are linked to a Bot on the server, and the accounts that they work with. */
export function createBotPluginsStore({ desktop, session, clock }: ModuleDeps) {
  const byBot = createKeyedResource({
    name: 'getOrvoBotAgentPlugins',
    read: (agentId) => desktop.getOrvoBotAgentPlugins({ agentId }),
    lifetime: 'revalidate',
    clock,
  });
  const turns = createKeyedTaskQueue();
  /** Plugins that were set up from here. If the answer was lost, the values may have landed, and are nobody else’s. */
  const setUpHere = new Set<string>();
  /** A write whose answer was lost may have landed, so the list is read again after a failure too. */
  const write = (agentId: string, call: () => Promise<BotPlugins>): Promise<BotPlugins> =>
    turns.run(agentId, () => call().finally(() => byBot.reread(agentId)));
  return {
    ...combineLifecycles(byBot, { reset: () => setUpHere.clear() }),
    snapshotsFor: byBot.snapshotsFor,
    refresh: byBot.refresh,
    reread: byBot.reread,
    noteChanged: byBot.refreshRead,
    /** The backend takes whole lists only, so the list is read right before, and others’ changes stay. */
    edit: (agentId: string, edit: PluginEdit) =>
      write(agentId, async () => {
        const read = () => desktop.getOrvoBotAgentPlugins({ agentId });
        const { plugins } = await read();
        const wanted = edit(plugins);
        return withLostWriteCheck<BotPlugins>(
          desktop.setOrvoBotAgentPlugins({ agentId, plugins: wanted }),
          read,
          (now) => isListOf(wanted, now.plugins),
          session.accountScope(),
        );
      }),
    setVariables: (change: ArgsOf<'setOrvoBotAgentPluginVariables'>) =>
      write(change.agentId, () => desktop.setOrvoBotAgentPluginVariables(change)),
    /** Gives a plugin its first values. Refuses if another manager has done so by now: nobody could bring theirs back. */
    setUp: (change: ArgsOf<'setOrvoBotAgentPluginVariables'>) =>
      write(change.agentId, async () => {
        const { agentId, pluginId } = change;
        const key = `${agentId} ${pluginId}`;
        const { plugins } = await desktop.getOrvoBotAgentPlugins({ agentId });
        const isSetUp = plugins.some((one) => one.pluginId === pluginId && one.hasConfiguredVariables);
        if (isSetUp && !setUpHere.has(key)) throw changedElsewhere(text.pluginSetUp);
        setUpHere.add(key);
        const now = await desktop.setOrvoBotAgentPluginVariables(change);
        setUpHere.delete(key);
        return now;
      }),
    /** Lends the Bot the user’s own account. */
    lendAccount: (loan: ArgsOf<'attachOrvoBotAgentDelegatedCredential'>) =>
      write(loan.agentId, () => desktop.attachOrvoBotAgentDelegatedCredential(loan)),
    takeBackAccount: (loan: ArgsOf<'removeOrvoBotAgentDelegatedCredential'>) =>
      write(loan.agentId, () => desktop.removeOrvoBotAgentDelegatedCredential(loan)),
  };
}
