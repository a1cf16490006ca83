import { useAction } from '../../../client/actions/useAction.ts';
import { sendPromptWithEffects } from '../../../client/send/sendPrompt.ts';
import { useClient } from '../../../client/useClient.tsx';
import { createPluginAuthBot, createPluginAuthBotLauncher } from '../../pluginAuthBot.ts';

/** One launcher for the whole page: wherever the Bot is asked for, it is the same. */
const launcher = createPluginAuthBotLauncher();

interface PluginSetupBotOptions {
  onOpened(): void;
  onFailure(failure: unknown): void;
}

/** Opens the Bot that helps with what plugins still need, and makes it if there is none. */
export function usePluginSetupBotLaunch({ onOpened, onFailure }: PluginSetupBotOptions) {
  const client = useClient();
  const { attempt, isPending } = useAction(async () => {
    const { agents, hasCompleteRoster } = client.roster.snapshots.get();
    const selectAgent = (agentId: string) => client.selection.select(agentId);
    try {
      const agentId = await launcher.launch({
        account: client.accountScope(),
        agents: agents.rows,
        isRosterComplete: hasCompleteRoster,
        selectAgent,
        launchNewAgent: (bot) =>
          createPluginAuthBot({
            ...bot,
            beginCreation(request) {
              const creation = client.launcher.beginCreation(request);
              const selectCount = client.selection.readSelectCount();
              // The launcher isn't open here. If the user goes to another chat meanwhile, they stay there.
              const isAbandoned = () =>
                creation.isWithdrawn() || client.selection.readSelectCount() !== selectCount;
              return { ...creation, isAbandoned };
            },
            createAgent: client.roster.createAgent,
            selectAgent,
            sendPrompt: (prompt) => sendPromptWithEffects(client, prompt),
          }),
      });
      if (agentId !== null) onOpened();
    } catch (failure) {
      onFailure(failure);
    }
  });
  return { isLaunching: isPending, fix: () => void attempt() };
}
