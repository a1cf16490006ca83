import type { Emphasis, Link, LinkReference, List, ListItem, Parent, Root, RootContent, Text } from 'mdast';
import type { LinkForm } from '../../links/linkTargets.ts';
import { splitBareUrlLink } from '../syntax/bareUrlLinks.ts';
import { listsByNumber } from '../syntax/listNumbering.ts';
import { lonelyOrderedMarker } from './loneMarker.ts';

/** Greatest depth of the tree, since every later step recurses, and so does the page's layout. */
const MOST_LEVELS = 48;

/** The one walk over the markdown tree: it settles what needs the source text beside the node. */
export function refineSyntax(tree: Root, file: { toString(): string }): void {
  const source = file.toString();
  const walk = (parent: Parent, level: number) => {
    if (level > MOST_LEVELS) throw new RangeError('the text is nested too deeply');
    parent.children = parent.children.flatMap((node) => refine(node, source));
    for (const child of parent.children) if ('children' in child) walk(child, level + 1);
  };
  walk(tree, 0);
}

function refine(node: RootContent, source: string): RootContent | RootContent[] {
  switch (node.type) {
    case 'link':
      return splitBareUrlLink(node).map((part) =>
        part.type === 'link'
          ? { ...part, data: { hProperties: { dataLinkForm: linkFormOf(part, source) } } }
          : part,
      );
    case 'linkReference':
      return sourcesOf(node).map((source) => ({
        ...source,
        data: { hProperties: { dataLinkForm: 'labeled' satisfies LinkForm } },
      }));
    case 'emphasis':
      return standsForTimes(node, source)
        ? [asterisk, ...node.children.flatMap((child) => refine(child, source)), asterisk]
        : node;
    case 'list': {
      const marker = lonelyOrderedMarker(node, source);
      if (marker !== null) return { type: 'paragraph', children: [{ type: 'text', value: marker }] };
      // Items always hold paragraphs, so a blank line further down doesn't reshape those above it.
      const list = { ...node, spread: true };
      return list.ordered ? numberedListsOf(list, source) : list;
    }
    case 'inlineMath': {
      const at = node.position?.start.offset ?? 0;
      const end = node.position?.end.offset ?? 0;
      // "f\(\)" is an escaped pair of brackets.
      if (node.value.trim() === '')
        return { type: 'text', value: source.slice(at, end).replaceAll('\\', '') };
      const isBracketed = source.startsWith('\\[', at);
      // "\[1\]" and "\[sic\]" are escaped brackets.
      if (isBracketed && /^(?:[\d,]+|[a-z]{2}[a-z ]*)$/i.test(node.value))
        return { type: 'text', value: `[${node.value}]` };
      const standsAlone = isLineOfItsOwn(source, at, end);
      return { ...node, data: { hProperties: { isDisplay: standsAlone && !source.startsWith('\\(', at) } } };
    }
    default:
      return node;
  }
}

const asterisk: Text = { type: 'text', value: '*' };

/** "24*60*60" multiplies. */
function standsForTimes({ position }: Emphasis, source: string): boolean {
  const isBetweenDigits = (at: number) => /^\d\*\d$/.test(source.slice(Math.max(0, at - 1), at + 2));
  const [start, end] = [position?.start.offset, position?.end.offset];
  return start !== undefined && end !== undefined && (isBetweenDigits(start) || isBetweenDigits(end - 1));
}

function numberedListsOf(list: List, source: string): List[] {
  const numberOf = ({ position }: ListItem) => Number.parseInt(source.slice(position?.start.offset), 10);
  return listsByNumber(list.children, numberOf).map(({ start, items }) => ({
    ...list,
    start,
    children: items,
  }));
}

/** "[1][2]" are two sources, and not the word "1" that leads to the second. */
function sourcesOf(node: LinkReference): LinkReference[] {
  const [label] = node.children;
  const numbers =
    label?.type === 'text' && node.referenceType === 'full' ? [label.value, node.identifier] : [];
  if (node.children.length > 1 || !numbers.length || !numbers.every((number) => /^\d+$/.test(number)))
    return [node];
  return numbers.map((number) => ({
    type: 'linkReference',
    referenceType: 'shortcut',
    identifier: number,
    children: [{ type: 'text', value: number }],
  }));
}

const isLineOfItsOwn = (source: string, start: number, end: number) =>
  /(?:^|\n)[ \t>]*$/.test(source.slice(Math.max(0, start - 20), start)) &&
  /^[ \t]*(?:[\r\n]|$)/.test(source.slice(end, end + 20));

function linkFormOf({ position, children: [label] }: Link, source: string): LinkForm {
  const start = position?.start.offset;
  // Addresses that are found after the parse, as those in an open bracket, have no position.
  const at = start ?? (label?.type === 'text' ? source.indexOf(label.value) : -1);
  if (start !== undefined && source[start] === '[') return 'labeled';
  return at >= 2 && source.startsWith('](', at - 2) ? 'unclosedDestination' : 'bare';
}
