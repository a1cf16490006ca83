/** Making a segmenter takes longer than everything else that a list of initials needs. */
const graphemes = new Intl.Segmenter();

export interface NamedPerson {
  name?: string | null | undefined;
  username?: string | null | undefined;
  email?: string | null | undefined;
}

/** One letter or two for a person who has no picture. */
export function initialsOf({ name, username, email }: NamedPerson, locale?: string): string {
  const words = lettersOnly(name);
  const chosen = words.length > 1 ? [words[0]!, words.at(-1)!] : words;
  const fallback = lettersOnly(username)[0] ?? lettersOnly(email)[0];
  const initials = (chosen.length > 0 ? chosen : [fallback ?? '']).map((word) => firstLetter(word, locale));
  return initials.join('') || '?';
}

/** The words of a name that begin with a letter or a digit: brackets and emoji make no initials. */
const lettersOnly = (text: string | null | undefined): string[] =>
  (text ?? '').split(/[\s\p{Pd}.]+/u).filter((word) => /^[\p{L}\p{N}]/u.test(word));

/** A letter may consist of several characters, and so may its capital. */
function firstLetter(word: string, locale: string | undefined): string {
  const [first] = graphemes.segment(word);
  return (first?.segment ?? '').toLocaleUpperCase(locale);
}
