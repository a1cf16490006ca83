import { EVERYONE_MENTION_ID } from './referenceNodes.ts';

/** What may follow "@" in a conversation, in lower case. */
export interface MentionHandles {
  /** Longest first. */
  handles: readonly string[];
  /** Members by their handles, where a handle names exactly one. */
  memberIdByHandle: ReadonlyMap<string, string>;
}

export type MentionRun =
  | { kind: 'text'; value: string }
  | { kind: 'mention'; label: string; id?: string }
  | { kind: 'candidate'; words: string };

/** These address the whole room. */
const reservedHandles = [EVERYONE_MENTION_ID, 'all'];

export const isReservedHandle = (word: string): boolean => reservedHandles.includes(word.toLowerCase());

const isHandleCharacter = (character = '') =>
  /[\p{Script=Latin}\p{Script=Cyrillic}\p{Script=Greek}\p{M}\d_]/u.test(character);

/** Lower case of the same length, so that an index into the result also fits the text. */
export const foldCase = (text: string): string =>
  text.replace(/\p{Changes_When_Lowercased}/gu, (character) => {
    const lower = character.toLocaleLowerCase();
    return lower.length === character.length ? lower : character;
  });

/** The best comes first: the whole name, the name in one word, its first word. */
function handlesOfName(name: string): string[] {
  const words = foldCase(name).split(/\s+/).filter(Boolean);
  return [...new Set([words.join(' '), words.join(''), words[0] ?? ''])].filter(Boolean);
}

export function mentionHandlesOf(members: readonly { id: string; name: string }[]): MentionHandles | null {
  if (members.length === 0) return null;
  const best = new Map<string, { rank: number; ids: Set<string> }>();
  for (const { id, name } of members)
    handlesOfName(name).forEach((handle, rank) => {
      const known = best.get(handle);
      if (!known || rank < known.rank) best.set(handle, { rank, ids: new Set([id]) });
      else if (rank === known.rank) known.ids.add(id);
    });

  const memberIdByHandle = new Map<string, string>();
  for (const [handle, { ids }] of best) {
    const [id, ...others] = ids;
    if (id !== undefined && others.length === 0 && !isReservedHandle(handle))
      memberIdByHandle.set(handle, id);
  }
  const handles = [...new Set([...reservedHandles, ...best.keys()])];
  return { handles: handles.sort((one, other) => other.length - one.length), memberIdByHandle };
}

/** At each "@" that begins a word, asks `read` what follows, and how many characters after the sign that takes. */
function splitAtSigns(
  text: string,
  read: (start: number) => { run: MentionRun; length: number } | null,
): MentionRun[] {
  const runs: MentionRun[] = [];
  let end = 0;
  for (let at = text.indexOf('@'); at !== -1; at = text.indexOf('@', Math.max(at + 1, end))) {
    const found = isHandleCharacter(text[at - 1]) ? null : read(at + 1);
    if (!found) continue;
    if (at > end) runs.push({ kind: 'text', value: text.slice(end, at) });
    runs.push(found.run);
    end = at + 1 + found.length;
  }
  if (end < text.length || runs.length === 0) runs.push({ kind: 'text', value: text.slice(end) });
  return runs;
}

export function splitMentionRuns(text: string, { handles, memberIdByHandle }: MentionHandles): MentionRun[] {
  const folded = foldCase(text);
  return splitAtSigns(text, (start) => {
    const handle = handles.find(
      (handle) => folded.startsWith(handle, start) && !isHandleCharacter(text[start + handle.length]),
    );
    if (handle === undefined) return null;
    const id = memberIdByHandle.get(handle);
    const label = text.slice(start, start + handle.length);
    return { run: { kind: 'mention', label, ...(id !== undefined && { id }) }, length: handle.length };
  });
}

/** For a text that is read without a member list: whom the words name is left to the reader. */
export function splitMentionCandidates(text: string): MentionRun[] {
  const wordsPattern = /([\p{L}\p{M}\p{N}]+)(?: [\p{L}\p{M}\p{N}]+)*/uy;
  return splitAtSigns(text, (start) => {
    wordsPattern.lastIndex = start;
    const [allWords, firstWord] = wordsPattern.exec(text) ?? [];
    if (!allWords || !firstWord) return null;
    const words = isReservedHandle(firstWord) ? firstWord : allWords;
    return { run: { kind: 'candidate', words }, length: words.length };
  });
}
