import { texts } from '../../../platform/messages/activeCatalog.ts';
import { knownConnectorIcon } from '../../../platform/brand-icons/knownConnectorIcon.ts';
import type { CatalogEntry } from '../../catalog/catalogEntry.ts';
import { comparePopularity } from '../../catalog/searchCatalog.ts';
import { type FilledSection, sectionsOf } from './categories.ts';

export const SHELF_LIMIT = 6;
/** Rows with which the first page opens. The others come once these are on screen. */
const FIRST_ROWS = 8;

/** On an ordinary screen. */
const SHELVES_IN_SIGHT = 4;

/** The sections of the catalogue, each beginning with what most people have. */
export const shelvesOf = (
  sections: readonly FilledSection[],
  installCounts: Readonly<Record<string, number>> = {},
): FilledSection[] =>
  sections.map((section) => ({
    ...section,
    entries: section.entries.toSorted(
      (one, other) =>
        (installCounts[other.id] ?? 0) - (installCounts[one.id] ?? 0) || comparePopularity(one, other),
    ),
  }));

/** How many shelves hold the first rows. */
export function firstShelvesOf(shelves: readonly FilledSection[]): number {
  let rows = 0;
  const last = shelves.findIndex(({ entries }) => {
    rows += Math.min(entries.length, SHELF_LIMIT);
    return rows >= FIRST_ROWS;
  });
  return last < 0 ? shelves.length : last + 1;
}

/** Logos of the rows with which the marketplace opens, but for those that come with the app. */
export const homepageLogoUrls = (
  catalog: readonly CatalogEntry[],
  installCounts: Readonly<Record<string, number>> | undefined,
): string[] =>
  shelvesOf(sectionsOf(texts.get().say, catalog), installCounts)
    .slice(0, SHELVES_IN_SIGHT)
    .flatMap(({ entries }) => entries.slice(0, SHELF_LIMIT))
    .flatMap(({ iconUrl, displayName }) =>
      iconUrl && !knownConnectorIcon(displayName)?.iconId ? [iconUrl] : [],
    );
