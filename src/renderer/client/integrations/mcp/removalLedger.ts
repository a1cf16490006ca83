import type { EffectivePlugin, McpListingState } from '../../../../contracts/host/connectors.ts';
import { withoutRows } from './serverRows.ts';

/**
 * Keeps the rows of a removed plugin away from answers that were on their way while it was removed. Each call to
 * the host takes a mark as it begins.
 */
export function createRemovalLedger() {
  let now = 0;
  const removedAt = new Map<string, number>();
  const wasRemovedSince = (mark: number) => (pluginId: string | undefined) =>
    pluginId !== undefined && (removedAt.get(pluginId) ?? -1) > mark;
  return {
    begin: () => now++,
    recordRemoved(pluginId: string) {
      removedAt.set(pluginId, now);
    },
    readServers(state: McpListingState, mark: number): McpListingState {
      const isRemoved = wasRemovedSince(mark);
      return withoutRows(state, ({ pluginId }) => isRemoved(pluginId));
    },
    readPlugins(plugins: readonly EffectivePlugin[], mark: number): EffectivePlugin[] {
      const isRemoved = wasRemovedSince(mark);
      return plugins.filter(({ pluginId }) => !isRemoved(pluginId));
    },
    reset: () => removedAt.clear(),
  };
}
