import type { PluginListing } from '../../../contracts/host/connectors.ts';
import type { NativePluginId } from '../../../foundation/model/connectors/nativePlugins.ts';

type OfMarketplaceAlone = 'pluginName' | 'repositoryUrl' | 'websiteUrl' | 'iconUrl';

/** One row of the catalogue: a plugin of the marketplace, or a connector that the app or the account brings. */
export interface CatalogEntry
  extends Omit<PluginListing, OfMarketplaceAlone>,
    Partial<Pick<PluginListing, OfMarketplaceAlone>> {
  /** An icon that comes with the app. */
  iconId?: string;
  /** Comes with the app. */
  native?: NativePluginId;
  /** The server that the row stands for, by `rowServerIdentifier`. It is there without being installed. */
  builtinServerIdentifier?: string;
  /** Marketplace plugins that the row replaces. */
  supersedesMarketplacePluginNames?: readonly string[];
}
