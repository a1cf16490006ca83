import type { McpServerSummary } from '../../../../contracts/host/connectors.ts';
import { foldText } from '../../../../foundation/searchWords.ts';
import type { CatalogEntry } from '../../catalog/catalogEntry.ts';
import { searchCatalog, serverRowSearchScore } from '../../catalog/searchCatalog.ts';
import type { MacAppKey } from '../../mac-apps/macApps.ts';

export interface MarketplaceCategory {
  key: string;
  label: string;
}

export interface MacAppEntry {
  app: MacAppKey;
  name: string;
}

export type MarketplaceSearchRow =
  | { kind: 'connector'; server: McpServerSummary }
  | { kind: 'mac-app'; macApp: MacAppEntry }
  | { kind: 'plugin'; entry: CatalogEntry }
  | { kind: 'category'; category: MarketplaceCategory };

const MOST_SUGGESTED = 5;

interface Searched {
  catalog: readonly CatalogEntry[];
  categories: readonly MarketplaceCategory[];
  orvoConnectors?: readonly McpServerSummary[] | undefined;
  macApps?: readonly MacAppEntry[];
  query: string;
  locale: string;
}

/** The servers that a query finds, the best first. */
export const searchServers = (servers: readonly McpServerSummary[], query: string): McpServerSummary[] =>
  servers
    .flatMap((server) => {
      const score = serverRowSearchScore(server, query);
      return score === null ? [] : [{ server, score }];
    })
    .sort((one, other) => other.score - one.score)
    .map(({ server }) => server);

/** What is suggested while the user types. Without a query, all categories. */
export function buildMarketplaceSearchRows({
  catalog,
  categories,
  orvoConnectors = [],
  macApps = [],
  query,
  locale,
}: Searched): MarketplaceSearchRow[] {
  const trimmed = query.trim();
  const categoryRows = (shown: readonly MarketplaceCategory[]): MarketplaceSearchRow[] =>
    shown.map((category) => ({ kind: 'category', category }));
  if (trimmed === '') return categoryRows(categories);
  const wanted = foldText(trimmed, locale);
  const fits = (name: string) => foldText(name, locale).includes(wanted);
  return [
    ...searchServers(orvoConnectors, trimmed)
      .slice(0, MOST_SUGGESTED)
      .map((server) => ({ kind: 'connector', server }) as const),
    ...macApps.filter(({ name }) => fits(name)).map((macApp) => ({ kind: 'mac-app', macApp }) as const),
    ...searchCatalog(catalog, trimmed, locale)
      .slice(0, MOST_SUGGESTED)
      .map(({ entry }) => ({ kind: 'plugin', entry }) as const),
    ...categoryRows(categories.filter(({ label }) => fits(label))),
  ];
}

export function keyOfSearchRow(row: MarketplaceSearchRow): string {
  switch (row.kind) {
    case 'connector':
      return `connector:${row.server.id}`;
    case 'mac-app':
      return `mac-app:${row.macApp.app}`;
    case 'plugin':
      return `plugin:${row.entry.id}`;
    case 'category':
      return row.category.key;
  }
}
