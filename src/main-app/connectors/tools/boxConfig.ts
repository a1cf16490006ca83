import { createHash } from 'node:crypto';
import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import type { BoxMcpPort } from '../boxMcpPort.ts';
import type { DefinitionSource } from '../registry/definitionSource.ts';
import { reportMcpFailure } from '../reportMcpFailure.ts';

/** Keeps the box's servers as the account has them. */
export interface BoxConfig {
  /** Sends nothing that the box has already. */
  push(): Promise<void>;
  wasPushed(): boolean;
  /** Servers whose plugin hasn't arrived in the box. */
  missingPluginFiles(): readonly string[];
  /** The box may be a new one, and know nothing. */
  forget(): void;
}

export function createBoxConfig(
  box: Pick<BoxMcpPort, 'loadServers'>,
  definitions: DefinitionSource,
): BoxConfig {
  const inOrder = createTaskQueue();
  /** A digest, since the text holds secrets. */
  let pushed: string | null = null;
  let wasPushed = false;
  let missing: readonly string[] = [];

  return {
    wasPushed: () => wasPushed,
    missingPluginFiles: () => missing,
    forget() {
      pushed = null;
    },
    async push() {
      const mcpServers = await definitions.getPushedServerConfigs().catch((error: unknown) => {
        reportMcpFailure('box-config-push', error);
        return null;
      });
      if (!mcpServers || (Object.keys(mcpServers).length === 0 && !wasPushed)) return;
      const text = JSON.stringify({ mcpServers });
      const digest = createHash('sha256').update(text).digest('base64url');
      await inOrder.run(async () => {
        // Plugins that were missing may have arrived.
        if (digest === pushed && missing.length === 0) return;
        try {
          missing = await box.loadServers(text);
          pushed = digest;
          wasPushed = true;
        } catch (error) {
          reportMcpFailure('box-config-push', error);
          throw error;
        }
      });
    },
  };
}
