import { isOffered } from '../../connectors/catalog/isOffered.ts';
import type { CatalogEntry } from '../../connectors/catalog/catalogEntry.ts';

/** The makers of these mailboxes, and how the names of their plugins begin. */
const makers = [
  { names: /^(google|gmail)/i, hosts: ['gmail.com', 'googlemail.com'] },
  { names: /^(microsoft|outlook|onedrive)/i, hosts: ['outlook.com', 'hotmail.com', 'live.com', 'msn.com'] },
];

const EVERYDAY_CATEGORIES = ['PRODUCTIVITY', 'COMMUNICATION'];
const COUNT = 3;

/** The connectors that most people begin with, those of their own mailbox first. None wants more than a sign-in. */
export function offeredConnectors(catalog: readonly CatalogEntry[], email: string | null): CatalogEntry[] {
  const host = email?.split('@').at(-1)?.toLowerCase() ?? '';
  const own = makers.find(({ hosts }) => hosts.includes(host));
  const rankOf = (entry: CatalogEntry) =>
    (own?.names.test(entry.name) ? 0 : 1e6) + (entry.popularityRank ?? 1e5);
  const isSimple = (entry: CatalogEntry) =>
    entry.connectors.length > 0 &&
    entry.native === undefined &&
    entry.builtinServerIdentifier === undefined &&
    isOffered(entry) &&
    !entry.fields?.some(({ isRequired }) => isRequired) &&
    [entry.categoryKey, ...(entry.categoryKeys ?? [])].some((key) => EVERYDAY_CATEGORIES.includes(key ?? ''));
  return catalog
    .filter(isSimple)
    .toSorted((one, other) => rankOf(one) - rankOf(other))
    .slice(0, COUNT);
}
