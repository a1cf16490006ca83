import { codePointName } from '../../foundation/codePointName.ts';

export type CardTextKind = 'text' | 'plain-words' | 'headline' | { kind: 'name'; example: string };

const LINE_BREAK = /[\n\r\u0085\u2028\u2029]/;
const MARKDOWN = /\*+|_+|~~|`+|[[\]<>|]|^#+(?= )/g;
const ENTITY = /&(?:[a-z][a-z\d]{1,30}|#\d{1,7}|#x[\da-f]{1,6});/gi;
// The two joiners are part of ordinary Persian and Indic words, and of emoji.
const HIDDEN = /[[\p{Cc}\p{Cf}\p{Co}\p{Cs}\p{Z}]--[ \u200c\u200d]]/gv;
const OUTSIDE_NAMES = /[^\p{L}\p{M}\p{N}\p{P}\p{Sc} +®™©°]/gu;
const SITE =
  /(?:https?:\/\/|\bwww\.)\S+|\b(?:[a-z\d-]{1,63}\.){1,4}(?:com|net|org|io|co|ai|app|shop|store|info|biz|example|us|uk|de|fr|es|it|nl|ca|au|in|jp|cn|ru)\b/i;

/** Each once, in the order of first appearance; empty when there is none. */
const listed = (found: readonly string[]) => [...new Set(found)].join(' ');

export const foundIn = (text: string, pattern: RegExp): string => listed(text.match(pattern) ?? []);

export const siteNamedIn = (text: string): string | undefined => SITE.exec(text)?.[0];

export function entityProblemOf(label: string, text: string): string[] {
  const entities = foundIn(text, ENTITY);
  return entities ? [`${label} must be plain words with no HTML entities; drop ${entities}.`] : [];
}

/** Names the characters by their numbers, since the Bot couldn't see them either. */
export function hiddenProblemOf(label: string, text: string, pattern = HIDDEN): string[] {
  const characters = listed((text.match(pattern) ?? []).map(codePointName));
  return characters
    ? [`${label} has hidden or special characters (${characters}); send plain words with ordinary spaces.`]
    : [];
}

/** What is wrong with a text, in sentences for the Bot; none when it may be shown. */
export function cardTextProblemOf(label: string, text: string, kind: CardTextKind): string[] {
  const isName = typeof kind === 'object';
  const lines = text.split(LINE_BREAK);
  const problems = lines.length > 1 ? [`${label} must be one line.`] : [];
  const tokens = kind === 'plain-words' && foundIn(text, MARKDOWN);
  if (tokens) problems.push(`${label} must be plain words with no markdown; drop ${tokens}.`);
  problems.push(...hiddenProblemOf(label, lines.join(' '), isName ? OUTSIDE_NAMES : HIDDEN));
  if (!isName && kind !== 'headline') return problems;

  problems.push(...entityProblemOf(label, text));
  const site = siteNamedIn(text);
  const advice = isName
    ? `send the name in plain words, like ${kind.example}`
    : 'send plain words without it';
  if (site) problems.push(`${label} names a site (${site}); ${advice}. The card shows the site.`);
  return problems;
}
