import type { Nodes } from 'mdast';
import { attemptSync } from '../../../../foundation/attemptSync.ts';
import { parseSyntax } from '../plugins.ts';
import { hasDefinitions } from '../syntax/linePatterns.ts';
import { isTooCostlyToParse } from './pieceLimits.ts';

// The pieces of a text are parsed one by one, but a reference may be defined anywhere in it. So each piece is
// parsed behind the definitions that it refers to. The notes themselves stand at the end of the text.

/** What a text says once for all its references: the address of a link, or a note. */
export interface Definition {
  /** The label, in the form in which labels are compared; that of a note begins with "^". */
  key: string;
  source: string;
}

/** What may be a reference. */
export interface Reference {
  key: string;
  /** Whether it reads as a reference even before its definition has arrived. */
  isCertain: boolean;
}

export interface DefinitionUser {
  definitions: readonly Definition[];
  references(): readonly Reference[];
}

const DEFINED_LABEL = /^[ \t>]{0,8}\[[^\]\n]{1,999}\]:/gm;
/** Ends the last note, which would go on in indented code. */
const END_OF_NOTES = '[\ue000]: .';

const keyOf = (label: string) => label.replace(/\s+/g, ' ').trim().toLowerCase().toUpperCase();
const isNote = (key: string) => key.startsWith('^');

/** A reference, with the words before it as in "[the guide][1]". "[1][2]" are two sources, mostly without an address. */
const REFERENCE = /((?<![\w\]])\[(?!\^|\d+\])[^[\]]{1,999}\])?\[([^[\]]{1,999})\]/g;

export const referencesIn = (text: string): Reference[] =>
  Array.from(text.replace(DEFINED_LABEL, '').matchAll(REFERENCE), ([, words, label = '']) => {
    const key = keyOf(label);
    return { key, isCertain: words !== undefined || isNote(key) };
  });

export function definitionsIn(text: string): Definition[] {
  if (!hasDefinitions(text) || isTooCostlyToParse(text)) return [];
  const parsed = attemptSync(() => parseSyntax(text));
  if (!parsed.ok) return [];
  const definitionsOf = (node: Nodes): Definition[] => {
    if (node.type !== 'definition' && node.type !== 'footnoteDefinition')
      return 'children' in node ? node.children.flatMap(definitionsOf) : [];
    const { start, end } = node.position ?? {};
    const source = text.slice(start?.offset, end?.offset).replace(/\n[ \t]*>[ \t>]*/g, '\n');
    const key = keyOf(node.identifier);
    return [{ key: node.type === 'definition' ? key : `^${key}`, source }];
  };
  return definitionsOf(parsed.value);
}

/** What the pieces of a text define together. */
export interface SharedDefinitions {
  /** The text still grows: a note has its number already, and the words of a link are plain until its address is there. */
  isGrowing: boolean;
  sources: ReadonlyMap<string, string>;
  /** Numbers of the footnotes, in the order in which the text refers to them. */
  numbers: ReadonlyMap<string, number>;
}

/** Returns the earlier definitions when nothing has changed, so that the pieces needn't be checked again. */
export function shareDefinitions(
  users: readonly DefinitionUser[],
  isGrowing: boolean,
  earlier?: SharedDefinitions,
): SharedDefinitions {
  const sources = new Map<string, string>();
  const numbers = new Map<string, number>();
  for (const { definitions } of users)
    for (const { key, source } of definitions) if (!sources.has(key)) sources.set(key, source);
  if (isGrowing || sources.size > 0)
    for (const user of users)
      for (const { key } of user.references())
        if (isNote(key) && !numbers.has(key) && (isGrowing || sources.has(key)))
          numbers.set(key, numbers.size + 1);
  return earlier?.isGrowing === isGrowing &&
    hasSameEntries(earlier.sources, sources) &&
    hasSameEntries(earlier.numbers, numbers)
    ? earlier
    : { isGrowing, sources, numbers };
}

const hasSameEntries = <Value>(one: ReadonlyMap<string, Value>, other: ReadonlyMap<string, Value>) =>
  one.size === other.size && Array.from(one).every(([key, value]) => other.get(key) === value);

/** What must stand before a piece, so that its references are read as such. */
export function preambleOf(user: DefinitionUser, { isGrowing, sources, numbers }: SharedDefinitions): string {
  if (!isGrowing && sources.size === 0) return '';
  const known = user
    .references()
    .filter(({ key, isCertain }) => sources.has(key) || (isGrowing && isCertain));
  if (known.length === 0) return '';
  const keys = [...new Set(known.map(({ key }) => key))];
  const notes = keys.filter(isNote).map((key) => `[${key}]: ${numbers.get(key)}`);
  const links = keys.filter((key) => !isNote(key)).map((key) => sources.get(key) ?? `[${key}]: <>`);
  return [...notes, END_OF_NOTES, ...links, ''].join('\n\n');
}

/** The notes whose text has arrived, as the items of a numbered list. */
export const notesOf = ({ sources, numbers }: SharedDefinitions): string[] =>
  Array.from(numbers).flatMap(([key, number]) => {
    const content = sources.get(key)?.replace(/^\[[^\]]*\]:[ \t]*/, '');
    return content === undefined ? [] : `${number}. ${content.replace(/\n(?: {4}|\t)?/g, '\n    ')}`;
  });
