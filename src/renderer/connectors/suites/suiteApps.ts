import type { CatalogEntry } from '../catalog/catalogEntry.ts';
import type { SuiteApp } from '../../client/notices/alertCards.ts';

const suiteAppOf = ({ id, displayName, description, iconId, iconUrl }: CatalogEntry): SuiteApp => ({
  pluginId: id,
  name: displayName,
  description,
  iconId,
  iconUrl,
});

/** Plugins that the catalogue doesn't describe are left out. */
export const suiteAppsOf = (pluginIds: readonly string[], catalog: readonly CatalogEntry[]): SuiteApp[] => {
  const entries = new Map(catalog.map((entry) => [entry.id, entry]));
  return pluginIds.flatMap((id) => {
    const entry = entries.get(id);
    return entry ? [suiteAppOf(entry)] : [];
  });
};
