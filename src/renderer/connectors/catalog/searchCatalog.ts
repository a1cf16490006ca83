import type { McpServerSummary } from '../../../contracts/host/connectors.ts';
import { foldText } from '../../../foundation/searchWords.ts';
import { fuzzyScore } from '../../platform/search/fuzzyScore.ts';
import { texts } from '../../platform/messages/activeCatalog.ts';
import type { CatalogEntry } from './catalogEntry.ts';
import { nativeKindsNamed } from './nativeConnectors.ts';

interface WeightedField {
  text: string | undefined;
  weight: number;
}

export interface CatalogMatch {
  entry: CatalogEntry;
  score: number;
}

/** A query may leave out a few letters of a name. In prose, that would match almost anything. */
const pluginSearchFields = (entry: CatalogEntry): { names: WeightedField[]; details: WeightedField[] } => ({
  names: [
    { text: entry.displayName, weight: 1 },
    { text: entry.name, weight: 1 },
    { text: entry.pluginName, weight: 0.95 },
    ...entry.connectors.map(({ name }) => ({ text: name, weight: 0.7 })),
  ],
  details: [
    { text: entry.description, weight: 0.5 },
    { text: entry.category, weight: 0.4 },
    ...entry.skills.map(({ name }) => ({ text: name, weight: 0.45 })),
    { text: entry.publisher?.displayName, weight: 0.45 },
    { text: entry.publisher?.name, weight: 0.45 },
    { text: entry.marketplace?.displayName, weight: 0.4 },
  ],
});

const best = (scores: readonly (number | null)[]): number | null => {
  const found = scores.filter((score) => score !== null);
  return found.length > 0 ? Math.max(...found) : null;
};

const scoreOf = (
  fields: readonly WeightedField[],
  scoreText: (text: string) => number | null,
): number | null =>
  best(
    fields.map(({ text, weight }) => {
      const score = text ? scoreText(text) : null;
      return score === null ? null : score * weight;
    }),
  );

/** The more popular first, and those without a rank last. */
export const comparePopularity = (one: CatalogEntry, other: CatalogEntry): number =>
  (one.popularityRank ?? Number.MAX_SAFE_INTEGER) - (other.popularityRank ?? Number.MAX_SAFE_INTEGER);

/** The best matches first. Connectors of the app lead when the query names them. */
export function searchCatalog(
  entries: readonly CatalogEntry[],
  query: string,
  locale: string = texts.get().locale,
): CatalogMatch[] {
  const wanted = foldText(query.trim(), locale);
  const natives = nativeKindsNamed(query, locale);
  const isNamed = ({ native }: CatalogEntry) => native !== undefined && natives.includes(native);
  const inNames = (text: string) => fuzzyScore(foldText(text, locale), wanted, { requireWordStart: true });
  const inDetails = (text: string) =>
    foldText(text, locale).includes(wanted) ? fuzzyScore(foldText(text, locale), wanted) : null;

  const { compare } = new Intl.Collator(locale, { sensitivity: 'base' });
  return entries
    .flatMap((entry): CatalogMatch[] => {
      const { names, details } = pluginSearchFields(entry);
      const score = best([scoreOf(names, inNames), scoreOf(details, inDetails)]);
      return score === null && !isNamed(entry) ? [] : [{ entry, score: score ?? 0 }];
    })
    .sort(
      (one, other) =>
        Number(isNamed(other.entry)) - Number(isNamed(one.entry)) ||
        other.score - one.score ||
        comparePopularity(one.entry, other.entry) ||
        compare(one.entry.displayName, other.entry.displayName),
    );
}

/** How well a query finds a server of the user's. Null: not at all. */
export function serverRowSearchScore(
  row: Pick<McpServerSummary, 'name' | 'url' | 'command' | 'serverIdentifier'>,
  query: string,
): number | null {
  const wanted = query.trim().toLowerCase();
  if (wanted === '') return 0;
  const details = [
    { text: row.url, weight: 0.3 },
    { text: row.command, weight: 0.3 },
    { text: row.serverIdentifier, weight: 0.4 },
  ];
  const label = row.name.toLowerCase();
  const labelMatch = label === wanted ? 20 : label.startsWith(wanted) ? 10 : null;
  const found = best([
    fuzzyScore(row.name, wanted, { requireWordStart: true }),
    scoreOf(details, (text) => (text.toLowerCase().includes(wanted) ? fuzzyScore(text, wanted) : null)),
  ]);
  return labelMatch === null ? found : labelMatch + (found ?? 0);
}
