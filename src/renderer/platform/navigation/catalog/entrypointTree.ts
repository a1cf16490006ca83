import type { EntrypointDeclaration } from '../declareEntrypoint.ts';
import type { FoundDeclaration } from './declarationFiles.ts';
import { normalizeTilesetOption } from './tilesetOption.ts';

export interface EntrypointLocation {
  readonly feature: string;
  readonly surface: string;
  /** The folders below the surface's. */
  readonly segments: readonly string[];
}

export type FoundEntrypoint = FoundDeclaration<EntrypointDeclaration, EntrypointLocation>;

export interface PlacedEntrypoint {
  readonly found: FoundEntrypoint;
  readonly id: string;
  readonly path: readonly string[];
}

const SLUG = /^[a-z0-9-]+$/;
const ENTRYPOINT_ID = /^[a-z0-9-]+(?:\/[a-z0-9-]+)*$/;

/** Gives each entrypoint its id and its ancestors, which follow from the folders. */
export function arrangeEntrypoints(
  all: readonly FoundEntrypoint[],
  problems: string[],
): readonly PlacedEntrypoint[] {
  const byFolder = new Map(all.map((found) => [found.folder, found]));
  for (const found of all) problems.push(...nameProblems(found));

  const parentOf = ({ folder, location }: FoundEntrypoint) =>
    location.segments.length === 0 ? undefined : byFolder.get(folder.slice(0, folder.lastIndexOf('/')));
  const pathOf = (found: FoundEntrypoint): readonly string[] => {
    const parent = parentOf(found);
    return [...(parent ? pathOf(parent) : []), idOf(found)];
  };
  for (const found of all) {
    // A feature may have several views beside each other on a surface, without one above them.
    if (found.location.segments.length < 2 || parentOf(found)) continue;
    const parentPath = found.sourcePath.replace(/[^/]+\/([^/]+)$/, '$1');
    problems.push(`${found.sourcePath} is nested beneath a missing parent entrypoint "${parentPath}"`);
  }

  const placed = all.map((found) => ({ found, id: idOf(found), path: pathOf(found) }));
  problems.push(
    ...clashes(
      placed,
      ({ id }) => id,
      (id, first, second) => `Duplicate entrypoint id "${id}" is declared by ${first} and ${second}`,
    ),
    ...clashes(
      placed,
      ({ found }) => (found.declaration.index ? found.location.surface : null),
      (surface, first, second) =>
        `Duplicate index entrypoint for the ${surface} surface is declared by ${first} and ${second}`,
    ),
    ...clashes(placed, tilesetPlaceOf, (place, first, second) => {
      const [surface, parent] = place.split(' ');
      const where = parent ? `under ${parent}` : 'at the top level';
      return `${first} declares a tileset route beside ${second} on the ${surface} surface ${where}; each mount point holds at most one tileset route`;
    }),
  );
  return placed;
}

const idOf = ({ declaration, location: { feature, segments } }: FoundEntrypoint): string =>
  declaration.id ?? [feature, ...segments].join('/');

/** The surface and, after a space, the parent. */
const tilesetPlaceOf = ({ found, path }: PlacedEntrypoint): string | null =>
  normalizeTilesetOption(found.declaration.tileset).tileset === 'route'
    ? [found.location.surface, ...path.slice(-2, -1)].join(' ')
    : null;

function clashes(
  all: readonly PlacedEntrypoint[],
  claimOf: (placed: PlacedEntrypoint) => string | null,
  describe: (claim: string, first: string, second: string) => string,
): string[] {
  const first = new Map<string, string>();
  return all.flatMap((placed) => {
    const claim = claimOf(placed);
    if (claim === null) return [];
    const holder = first.get(claim);
    if (holder !== undefined) return [describe(claim, holder, placed.found.sourcePath)];
    first.set(claim, placed.found.sourcePath);
    return [];
  });
}

function nameProblems({
  declaration,
  location: { feature, segments },
  sourcePath,
}: FoundEntrypoint): string[] {
  const problems: string[] = [];
  if (!SLUG.test(feature))
    problems.push(
      `${sourcePath} feature folder "${feature}" is not a valid feature slug; rename the folder to match ${SLUG.source} so discovery derives a stable entrypoint identity`,
    );
  for (const segment of segments)
    if (!SLUG.test(segment))
      problems.push(
        `${sourcePath} nested entrypoint segment "${segment}" is not a valid slug; rename it to match ${SLUG.source}`,
      );
  if (declaration.id !== undefined && !ENTRYPOINT_ID.test(declaration.id))
    problems.push(`${sourcePath} declares the id "${declaration.id}"; an id is slugs joined by "/"`);
  return problems;
}
