import type { ComponentType } from 'react';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import {
  byCodeUnits,
  type DeclarationFiles,
  type DiscoveredModule,
  defaultExportOf,
  findDeclarations,
  lazySibling,
  readDeclarationFiles,
} from './catalog/declarationFiles.ts';
import type {
  Entrypoint,
  EntrypointErrorViewProps,
  EntrypointLayoutProps,
  EntrypointViewComponent,
} from './catalog/entrypoint.ts';
import { arrangeEntrypoints, type PlacedEntrypoint } from './catalog/entrypointTree.ts';
import { normalizeTilesetOption } from './catalog/tilesetOption.ts';
import {
  readTranscriptCards,
  type TranscriptCardRoute,
  type TranscriptCardSchema,
} from './catalog/transcriptCards.ts';
import { bindEntrypoint, identityOf, isEntrypointDeclaration } from './declareEntrypoint.ts';
import type { EntrypointLink } from './entrypointLink.ts';
import { defaultSurfaces, type SurfaceDeclaration } from './surfaces.ts';

/** Every view and every transcript card that the features declare. */
export interface EntrypointCatalog {
  readonly entrypoints: readonly Entrypoint[];
  readonly entrypointsById: Readonly<Record<string, Entrypoint>>;
  readonly transcriptCards: readonly TranscriptCardRoute[];
  readonly transcriptCardsByProtocolKey: Readonly<Record<string, TranscriptCardRoute>>;
  readonly surfaces: SurfaceDeclaration;
}

export interface CatalogOptions {
  readonly surfaces?: SurfaceDeclaration;
  readonly transcriptCardSchema?: TranscriptCardSchema;
}

/** The features' declarations can't work together; the message names everything that is wrong. */
export class EntrypointCatalogError extends Error {
  override readonly name = 'EntrypointCatalogError';
  readonly problems: readonly string[];

  constructor(problems: readonly string[]) {
    super(`The entrypoint catalog has ${problems.length} problem(s):\n- ${problems.join('\n- ')}`);
    this.problems = problems;
  }
}

export function buildEntrypointCatalog(
  modules: readonly DiscoveredModule[],
  { surfaces = defaultSurfaces, transcriptCardSchema }: CatalogOptions = {},
): EntrypointCatalog {
  const files = readDeclarationFiles(modules);
  const problems = [...files.problems];
  const found = findDeclarations(
    files,
    {
      factory: 'declareEntrypoint',
      isMade: isEntrypointDeclaration,
      locate(name) {
        const match = /(?:^|\/)([^/]+)\/views\/([^/]+)\/(?:(.+)\/)?entrypoint$/.exec(name);
        const [, feature = '', surface = '', nested] = match ?? [];
        return match && { feature, surface, segments: nested?.split('/') ?? [] };
      },
      problemsOf: ({ surface }, path) =>
        Object.hasOwn(surfaces.kinds, surface)
          ? []
          : [
              `${path} lies under "${surface}", which is not a surface; the surfaces are ${listOf(surfaces.kinds)}`,
            ],
    },
    problems,
  );
  const transcriptCards = readTranscriptCards(files, transcriptCardSchema, problems);
  const placed = arrangeEntrypoints(found, problems);
  for (const { found: one, id } of placed) {
    const bound = identityOf(one.declaration)?.id ?? id;
    if (bound !== id)
      problems.push(
        `${one.sourcePath} resolves a declaration already bound to entrypoint id "${bound}" as "${id}"`,
      );
  }
  if (problems.length > 0) throw new EntrypointCatalogError(problems);

  const entrypoints = placed
    .map((one) => entrypointOf(files, one))
    .sort((one, other) => byCodeUnits(one.id, other.id) || byCodeUnits(one.sourcePath, other.sourcePath));
  for (const { handle, id, surface } of entrypoints) bindEntrypoint(handle, { id, surface });
  return Object.freeze({
    entrypoints: Object.freeze(entrypoints),
    entrypointsById: Object.freeze(Object.fromEntries(entrypoints.map((one) => [one.id, one]))),
    transcriptCards: Object.freeze(transcriptCards),
    transcriptCardsByProtocolKey: Object.freeze(
      Object.fromEntries(transcriptCards.map((card) => [card.protocolKey, card])),
    ),
    surfaces,
  });
}

/** From the topmost ancestor, whose layout is the outermost, down to the link's own entrypoint. */
export function resolveEntrypointChain(
  { entrypointsById }: Pick<EntrypointCatalog, 'entrypointsById'>,
  { entrypointId, surface }: EntrypointLink,
): readonly Entrypoint[] {
  const path = entrypointsById[entrypointId]?.path ?? [];
  if (path.at(-1) !== entrypointId)
    throw new TypeError(`Entrypoint "${entrypointId}" has an invalid resolved path`);
  return path.map((id) => {
    const ancestor = entrypointsById[id];
    if (ancestor?.surface !== surface)
      throw new TypeError(`Entrypoint "${entrypointId}" has missing ${surface} ancestor "${id}"`);
    return ancestor;
  });
}

const listOf = (record: object): string => Object.keys(record).sort().join(', ');
const alwaysAvailable = () => true;

function entrypointOf(files: DeclarationFiles, { found, id, path }: PlacedEntrypoint): Entrypoint {
  const { declaration, location, sourcePath, folder } = found;
  const { feature, surface, segments } = location;
  const { index, preload, resolve, loader, params, followsParams, viewBoundary } = declaration;
  const siblings = {
    view: lazySibling<EntrypointViewComponent>(files, `${folder}/view`)!,
    layout: lazySibling<ComponentType<EntrypointLayoutProps>>(files, `${folder}/layout`),
    loading: defaultExportOf(files.byName.get(`${folder}/loading`)?.module) as ComponentType | undefined,
    errorView: defaultExportOf(files.byName.get(`${folder}/error`)?.module) as
      | ComponentType<EntrypointErrorViewProps>
      | undefined,
  };
  return Object.freeze({
    kind: 'entrypoint' as const,
    id,
    feature,
    label: labelOf(segments.at(-1) ?? feature),
    path: Object.freeze(path),
    surface,
    ...withoutAbsent({ index: index || undefined }),
    budgetId: `${surface}:${[feature, ...segments].join('/')}`,
    availability: declaration.availability ?? alwaysAvailable,
    sourcePath,
    handle: declaration,
    ...withoutAbsent({ preload, resolve, loader, params }),
    ...normalizeTilesetOption(declaration.tileset),
    ...withoutAbsent({ followsParams, viewBoundary }),
    ...(withoutAbsent(siblings) as typeof siblings),
  });
}

/** `bot-template` → `Bot template`. */
const labelOf = (slug: string): string => {
  const words = slug.replaceAll('-', ' ');
  return words.charAt(0).toUpperCase() + words.slice(1);
};
