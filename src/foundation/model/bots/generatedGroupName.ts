import type { ListStyle } from './listStyles.ts';
import { MAX_GROUP_NAME_LENGTH } from './nameLimits.ts';

export interface GroupNameMembers {
  /** The name that has to come first. */
  first: string | null;
  rest: readonly string[];
}

/** Whether the name is what the style makes of all the members' names, in some order. */
export function matchesGeneratedGroupName(
  name: string,
  { first, rest }: GroupNameMembers,
  style: ListStyle,
): boolean {
  const names = first === null ? rest : [first, ...rest];
  if (names.length === 0) return false;
  const pieces = style.piecesFor(names.length);
  const isAtLimit = name.length === MAX_GROUP_NAME_LENGTH;

  /** The offset after the piece; null when the name doesn't continue with it. */
  const read = (at: number, piece: string): number | null => {
    if (name.startsWith(piece, at)) return at + piece.length;
    return isAtLimit && piece.startsWith(name.slice(at)) ? name.length : null;
  };

  const readsFrom = (before: number, unused: readonly string[]): boolean => {
    const slot = names.length - unused.length;
    const at = read(before, pieces[slot] ?? '');
    if (at === null) return false;
    if (unused.length === 0 || (isAtLimit && at === name.length)) return at === name.length;
    // Equal names are tried once: in every order, eleven Bots of one name would take seconds.
    const candidates = slot === 0 && first !== null ? [first] : [...new Set(unused)];
    return candidates.some((candidate) => {
      const after = read(at, candidate);
      return after !== null && readsFrom(after, unused.toSpliced(unused.indexOf(candidate), 1));
    });
  };
  return readsFrom(0, names);
}

/** The names that the style joined into the text; null when it didn't make the text. */
export function splitGeneratedName(text: string, style: ListStyle): string[] | null {
  const separators = new Set([2, 3].flatMap((count) => style.piecesFor(count).slice(1, -1)));
  const parts = [...separators]
    .filter((separator) => separator.trim() !== '')
    .toSorted((a, b) => b.length - a.length)
    .reduce((split, separator) => split.flatMap((part) => part.split(separator)), [text]);
  return style.join(parts) === text ? parts : null;
}
