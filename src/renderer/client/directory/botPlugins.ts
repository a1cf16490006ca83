import type { BotPlugin, BotPlugins } from '../../../contracts/host/botContents.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { createKeyedTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { createKeyedResource } from '../reads/keyedResource.ts';

export type PluginEntry = ArgsOf<'setOrvoBotAgentPlugins'>['plugins'][number];

/** Gives all that the Bot is to have, made of what it has at this moment. What is left out is removed. */
export type PluginEdit = (linked: readonly BotPlugin[]) => PluginEntry[];

/** The plugins that are linked to a Bot on the server, and the accounts that they work with. */
export function createBotPluginsStore({ desktop, session, clock }: ModuleDeps) {
  const byBot = createKeyedResource({
    name: 'getOrvoBotAgentPlugins',
    read: (agentId) => desktop.getOrvoBotAgentPlugins({ agentId }),
    lifetime: 'revalidate',
    clock,
  });
  const turns = createKeyedTaskQueue();
  /** A write whose answer was lost may have landed, so the list is read again after a failure too. */
  const write = (
    agentId: string,
    call: (account: AbortSignal) => Promise<BotPlugins>,
  ): Promise<BotPlugins> => {
    const account = session.accountScope();
    return turns.run(agentId, async () => {
      account.throwIfAborted();
      return call(account).finally(() => (account.aborted ? undefined : byBot.reread(agentId)));
    });
  };
  return {
    ...combineLifecycles(byBot),
    snapshotsFor: byBot.snapshotsFor,
    refresh: byBot.refresh,
    reread: byBot.reread,
    /** The backend takes whole lists only, so the list is read right before, and others’ changes stay. */
    edit: (agentId: string, edit: PluginEdit) =>
      write(agentId, async (account) => {
        const { plugins } = await desktop.getOrvoBotAgentPlugins({ agentId });
        account.throwIfAborted();
        return desktop.setOrvoBotAgentPlugins({ agentId, plugins: edit(plugins) });
      }),
    setVariables: (change: ArgsOf<'setOrvoBotAgentPluginVariables'>) =>
      write(change.agentId, () => desktop.setOrvoBotAgentPluginVariables(change)),
    /** Lends the Bot the user’s own account. */
    lendAccount: (loan: ArgsOf<'attachOrvoBotAgentDelegatedCredential'>) =>
      write(loan.agentId, () => desktop.attachOrvoBotAgentDelegatedCredential(loan)),
    takeBackAccount: (loan: ArgsOf<'removeOrvoBotAgentDelegatedCredential'>) =>
      write(loan.agentId, () => desktop.removeOrvoBotAgentDelegatedCredential(loan)),
  };
}
