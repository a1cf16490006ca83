import type { BotPlugin } from '../../../../contracts/host/botContents.ts';
import type { CatalogEntry } from '../../catalog/catalogEntry.ts';
import { isOffered } from '../../catalog/isOffered.ts';

type From = 'list' | 'connected';

/** The optional records are there once the pane has been compared with the lists. */
export type BotPluginsPane =
  | { kind: 'list' | 'custom' }
  | { kind: 'connected'; plugins?: readonly BotPlugin[]; secretNames?: readonly string[] }
  | { kind: 'plugin' | 'plugin-skills'; pluginId: string; from: From | 'close'; plugin?: BotPlugin }
  | {
      kind: 'catalog' | 'catalog-skills';
      entryId: string;
      from: From;
      entry?: CatalogEntry;
      isAdded?: boolean;
    }
  | { kind: 'secret'; name: string; from: From | 'close' };

/** Keeps the dialog on its pane while its lists are read anew, or leads back if the pane's subject has gone. */
export function reconcilePluginsPane(
  pane: BotPluginsPane,
  plugins: readonly BotPlugin[],
  catalog: readonly CatalogEntry[],
  secretNames: readonly string[] = [],
): BotPluginsPane {
  const connected: BotPluginsPane = { kind: 'connected', plugins, secretNames };
  const backTo = (from: From | 'close'): BotPluginsPane => (from === 'list' ? { kind: 'list' } : connected);
  switch (pane.kind) {
    case 'list':
    case 'custom':
      return pane;
    case 'connected':
      return connected;
    case 'plugin':
    case 'plugin-skills': {
      const plugin = plugins.find(({ pluginId }) => pluginId === pane.pluginId);
      return plugin ? { ...pane, plugin } : backTo(pane.from);
    }
    case 'catalog':
    case 'catalog-skills': {
      const entry = catalog.find(({ id }) => id === pane.entryId);
      const isAdded = plugins.some(({ pluginId }) => pluginId === pane.entryId);
      const isShown = entry && (isAdded || isOffered(entry));
      return isShown ? { ...pane, entry, isAdded } : backTo(pane.from);
    }
    case 'secret':
      return pane.from === 'close' || secretNames.includes(pane.name) ? pane : connected;
  }
}
