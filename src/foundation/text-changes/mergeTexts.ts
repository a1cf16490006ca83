import { diffSequences, type SequenceChange } from './diffSequences.ts';

/** Two texts that were both made from `base`. */
export interface TextVersions {
  base: string;
  mine: string;
  theirs: string;
}

/** Cuts a text into the pieces that are compared. Joined, they give the text. */
export type TextPieces = (text: string) => string[];

export const linesOf: TextPieces = (text) => text.match(/[^\n]*\n|[^\n]+$/g) ?? [];
export const wordsOf: TextPieces = (text) => text.match(/[\p{L}\p{N}]+|\n|[^\S\n]+|[^\p{L}\p{N}\s]/gu) ?? [];

export const charactersOf: TextPieces = (text) => Array.from(text);

/** Takes over the changes of both. Where they changed the same pieces, `settle` says what is to stand there. */
export function mergeTexts(
  versions: TextVersions,
  piecesOf: TextPieces,
  settle: (overlap: TextVersions) => string,
): string {
  const { base, mine, theirs } = versions;
  if (mine === base || mine === theirs) return theirs;
  if (theirs === base) return mine;
  const pieces = { base: piecesOf(base), mine: piecesOf(mine), theirs: piecesOf(theirs) };
  const changes = [
    ...diffSequences(pieces.base, pieces.mine).map((change) => ({ ...change, by: 'mine' as const })),
    ...diffSequences(pieces.base, pieces.theirs).map((change) => ({ ...change, by: 'theirs' as const })),
  ].sort((a, b) => a.from - b.from || a.to - b.to);

  let merged = '';
  let at = 0;
  for (let index = 0; index < changes.length; ) {
    const { from } = changes[index]!;
    let { to } = changes[index]!;
    const group = [changes[index++]!];
    for (; index < changes.length && overlaps(changes[index]!, from, to); index++) {
      to = Math.max(to, changes[index]!.to);
      group.push(changes[index]!);
    }
    const written = (by: 'mine' | 'theirs') => {
      const own = group.filter((change) => change.by === by);
      return own.length > 0 ? newPieces(own, from, to, pieces[by]).join('') : null;
    };
    const [ownText, otherText] = [written('mine'), written('theirs')];
    const before = pieces.base.slice(from, to).join('');
    merged += pieces.base.slice(at, from).join('');
    merged +=
      ownText === null || otherText === null || ownText === otherText
        ? (ownText ?? otherText ?? '')
        : settle({ base: before, mine: ownText, theirs: otherText });
    at = to;
  }
  return merged + pieces.base.slice(at).join('');
}

/** Changes that only touch don't overlap, unless both insert at the same place. */
const overlaps = (change: SequenceChange, from: number, to: number) =>
  change.from < to || (from === to && change.from === from && change.to === from);

function newPieces(
  changes: readonly SequenceChange[],
  from: number,
  to: number,
  pieces: readonly string[],
): readonly string[] {
  const [first, last] = [changes[0]!, changes.at(-1)!];
  return pieces.slice(first.newFrom - (first.from - from), last.newTo + (to - last.to));
}
