import {
  isTranscriptCardDeclaration,
  type TranscriptCardDeclaration,
  type TranscriptCardView,
} from '../declareTranscriptCard.ts';
import {
  byCodeUnits,
  type DeclarationFiles,
  findDeclarations,
  type LoadModule,
  lazySibling,
} from './declarationFiles.ts';

export interface TranscriptCardRoute {
  readonly kind: 'transcript-card';
  readonly feature: string;
  readonly entryKind: string;
  readonly entryType: string;
  /** Entry kind and type, such as `send-message:table`. */
  readonly protocolKey: string;
  readonly icon?: string;
  readonly placeholderHeight: number;
  readonly frame: 'message' | 'timeline';
  readonly sourcePath: string;
  readonly view: LoadModule<TranscriptCardView>;
}

/** The types of each kind of transcript entry. */
export type TranscriptCardSchema = ReadonlyMap<string, ReadonlySet<string>>;

export function readTranscriptCards(
  files: DeclarationFiles,
  schema: TranscriptCardSchema | undefined,
  problems: string[],
): readonly TranscriptCardRoute[] {
  const found = findDeclarations(
    files,
    {
      factory: 'declareTranscriptCard',
      isMade: isTranscriptCardDeclaration,
      locate(name) {
        const match = /(?:^|\/)([^/]+)\/cards\/([^/]+)\/([^/]+)\/card$/.exec(name);
        const [, feature = '', entryKind = '', entryType = ''] = match ?? [];
        return match && { feature, entryKind, entryType };
      },
      problemsOf: () => [],
    },
    problems,
  );
  const cards = found.map(({ declaration, location, sourcePath, folder }) =>
    Object.freeze({
      kind: 'transcript-card' as const,
      ...location,
      protocolKey: `${location.entryKind}:${location.entryType}`,
      ...looksOf(declaration, location.entryKind),
      sourcePath,
      view: lazySibling<TranscriptCardView>(files, `${folder}/view`)!,
    }),
  );
  const byKey = new Map<string, TranscriptCardRoute>();
  for (const card of cards) {
    const { protocolKey, sourcePath } = card;
    const first = byKey.get(protocolKey);
    if (first)
      problems.push(
        `Duplicate transcript-card protocol key "${protocolKey}" is declared by ${first.sourcePath} and ${sourcePath}`,
      );
    else byKey.set(protocolKey, card);
    if (schema) problems.push(...claimProblems(card, schema));
  }
  return cards.toSorted(
    (one, other) =>
      byCodeUnits(one.protocolKey, other.protocolKey) || byCodeUnits(one.sourcePath, other.sourcePath),
  );
}

const looksOf = ({ icon, placeholderHeight, frame }: TranscriptCardDeclaration, entryKind: string) => ({
  ...(icon !== undefined && { icon }),
  placeholderHeight,
  frame: frame ?? (entryKind === 'send-message' ? ('message' as const) : ('timeline' as const)),
});

function claimProblems(
  { entryKind, entryType, protocolKey, sourcePath }: TranscriptCardRoute,
  schema: TranscriptCardSchema,
): string[] {
  const types = schema.get(entryKind);
  if (!types)
    return [
      `${sourcePath} claims entry kind "${entryKind}", which the transcript schema does not define; known kinds are ${listed(schema.keys())}`,
    ];
  if (types.has(entryType)) return [];
  return [
    `${sourcePath} claims "${protocolKey}", which is not a transcript ${entryKind} type; nothing would ever dispatch to this card. Known types: ${listed(types)}`,
  ];
}

const listed = (names: Iterable<string>): string => [...names].sort().join(', ');
