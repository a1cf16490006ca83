import type { CellView } from '../../../foundation/resources/cell.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import type { Client } from '../../client/client.ts';

/** Subscribing to a store makes it load. */
const settled = <T>(cell: CellView<ReadState<T>>): Promise<T | undefined> =>
  new Promise((resolve) => {
    const stop = cell.subscribe(check);
    check();
    function check() {
      const state = cell.get();
      if (state.status === 'loading' && !('previous' in state)) return;
      resolve(shownValue(state));
      // Not within `check` itself, whose first call may come before `stop` is there.
      queueMicrotask(() => stop());
    }
  });

/** Reads what the marketplace begins with, and loads the logos that will then be in sight. */
export async function preloadMarketplaceHomepageLogos({ mcp }: Pick<Client, 'mcp'>): Promise<void> {
  const [{ homepageLogoUrls }, catalog, installCounts] = await Promise.all([
    import('./browse/shelves.ts'),
    settled(mcp.catalogSnapshots),
    settled(mcp.teamPopularitySnapshots),
    settled(mcp.serverSnapshots),
    settled(mcp.effectivePluginsSnapshots),
  ]);
  if (catalog) mcp.warmPluginLogos(homepageLogoUrls(catalog.plugins, installCounts));
}
