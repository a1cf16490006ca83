import type { McpListingState } from '../../../contracts/host/connectors.ts';
import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import type { TrackedDesktopSettingsStore } from '../../../main-core/settings/trackedSettingsStore.ts';
import type { FencedAccount } from '../../accounts/accountFence.ts';
import type { McpServerRegistry } from '../registry/mcpServerRegistry.ts';
import type { PushToBox } from './boxPush.ts';

/** What Bots are to heed whenever they use one connector. */
export function createCustomInstructions(deps: {
  account: FencedAccount;
  settings: Pick<TrackedDesktopSettingsStore, 'setMcpCustomInstructionByServerId'>;
  registry: Pick<McpServerRegistry, 'listServersForDisplay'>;
  pushToBox: PushToBox;
}): (change: { serverId: string; instructions: string }) => Promise<McpListingState> {
  const { account, settings, registry } = deps;
  const inOrder = createTaskQueue();
  return ({ serverId, instructions }) =>
    inOrder.run(async () => {
      const { servers } = await registry.listServersForDisplay();
      account.requireHere();
      const name = servers.find(({ id }) => id === serverId)?.name ?? serverId;
      settings.setMcpCustomInstructionByServerId({
        serverId,
        displayName: name,
        value: instructions,
        mirrorLegacyName: false,
      });
      deps.pushToBox({ instructions: [serverId] });
      return registry.listServersForDisplay();
    });
}
