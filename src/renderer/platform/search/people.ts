import { foldText, searchWords } from '../../../foundation/searchWords.ts';
import { sumOf } from '../../../foundation/sumOf.ts';

interface PersonSearchProfile {
  locale: string;
  name: string;
  email: string;
  initials: string;
  words: { word: string; weight: number }[];
}

const WEIGHTS = { name: 1, localPart: 0.8, domain: 0.3 };
/** From this length on, a query may be the beginning of a word. */
const PREFIX_FROM = 5;

export function personSearchProfile(
  person: { name: string; email: string },
  locale: string,
): PersonSearchProfile {
  const email = person.email.trim();
  const at = email.lastIndexOf('@');
  const [localPart, domain] = at < 0 ? [email, ''] : [email.slice(0, at), email.slice(at + 1)];
  const nameWords = searchWords(person.name.trim() || localPart, locale);
  const weights = new Map(nameWords.map((word) => [word, WEIGHTS.name]));
  for (const word of searchWords(localPart, locale))
    weights.set(word, weights.get(word) ?? WEIGHTS.localPart);
  for (const word of searchWords(domain, locale)) weights.set(word, weights.get(word) ?? WEIGHTS.domain);
  return {
    locale,
    name: nameWords.join(' '),
    email: foldText(email, locale),
    initials: nameWords.length > 1 ? nameWords.map(([first]) => first).join('') : '',
    words: [...weights].map(([word, weight]) => ({ word, weight })),
  };
}

const allowedDistance = (length: number) => (length < 4 ? 0 : length < 8 ? 1 : 2);

/** How many typing mistakes lie between two folded words; two swapped letters are one. Null for too many. */
export function boundedEditDistance(query: string, candidate: string): number | null {
  const bound = allowedDistance(query.length);
  const longest = Math.min(candidate.length, query.length + bound);
  if (bound === 0 || longest < query.length - bound) return null;
  // People rarely get the first two letters both wrong.
  if (!candidate.slice(0, 2).includes(query.charAt(0)) && !candidate.slice(0, 2).includes(query.charAt(1)))
    return null;

  let twoAbove: number[] = [];
  let above = Array.from({ length: longest + 1 }, (_, length) => length);
  for (let i = 1; i <= query.length; i++) {
    const row = [i];
    for (let j = 1; j <= longest; j++) {
      const isSwap = i > 1 && j > 1 && query[i - 1] === candidate[j - 2] && query[i - 2] === candidate[j - 1];
      const replaced = above[j - 1]! + (query[i - 1] === candidate[j - 1] ? 0 : 1);
      row.push(Math.min(above[j]! + 1, row[j - 1]! + 1, replaced, isSwap ? twoAbove[j - 2]! + 1 : Infinity));
    }
    if (Math.min(...row) > bound) return null;
    [twoAbove, above] = [above, row];
  }
  const distance = Math.min(
    ...above.slice(query.length >= PREFIX_FROM ? query.length - bound : candidate.length),
  );
  return distance <= bound ? distance : null;
}

/** 0 for a word that doesn't match this person. */
function scoreOf({ initials, words }: PersonSearchProfile, wanted: string): number {
  const closenessOf = (word: string) => {
    if (word.startsWith(wanted)) return word === wanted ? 1 : 0.9;
    if (word.includes(wanted)) return 0.4;
    const distance = boundedEditDistance(wanted, word);
    return distance === null ? 0 : 0.3 / Math.max(1, distance);
  };
  return Math.max(
    initials === wanted ? 0.6 : 0,
    ...words.map(({ word, weight }) => weight * closenessOf(word)),
  );
}

/** Those who have every word of the query in their name or address, a slip of the finger aside. The best come first. */
export function peopleSearch<Candidate>(
  candidates: readonly Candidate[],
  query: string,
  locale: string,
  personOf: (candidate: Candidate) => { name: string; email: string },
): Candidate[] {
  const wanted = searchWords(query, locale);
  return candidates
    .flatMap((candidate) => {
      const profile = personSearchProfile(personOf(candidate), locale);
      const scores = wanted.map((word) => scoreOf(profile, word));
      return scores.includes(0) ? [] : { candidate, score: sumOf(scores) };
    })
    .sort((a, b) => b.score - a.score)
    .map(({ candidate }) => candidate);
}

/**
 * In East Asia, a given name often stands right behind the family name. A single letter doesn't count: it may end
 * anybody's name.
 */
const GIVEN_NAME_LAST = /^(?:[\p{sc=Han}\p{sc=Hira}\p{sc=Kana}]{2}|\p{sc=Hang}{4})/u;

/**
 * Whether Enter may let them in before anybody was chosen in the list. The person who is meant often has access already
 * and is missing there, so that "in" for Ines finds Tomas Lind next, or the whole team of Harbour Print. A group or a
 * team has no address, and counts only by its whole name.
 */
export function isSpelledOut(
  { name, email }: { name: string; email?: string },
  query: string,
  locale: string,
): boolean {
  const wanted = searchWords(query, locale);
  if (wanted.length === 0) return false;
  if (email === undefined) return wanted.join(' ') === searchWords(name, locale).join(' ');
  const person = personSearchProfile({ name, email }, locale);
  // Compares an address only with addresses: one that belongs to nobody often shares words with somebody else's name
  // and domain.
  const address = /[^\s<]+@[^\s>,;]*/.exec(foldText(query, locale));
  if (address) return person.email.startsWith(address[0]);
  return wanted.every((typed) =>
    person.words.some(
      ({ word, weight }) =>
        weight > WEIGHTS.domain &&
        (word.startsWith(typed) || (GIVEN_NAME_LAST.test(typed) && word.endsWith(typed))),
    ),
  );
}
