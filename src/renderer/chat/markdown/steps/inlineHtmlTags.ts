import type { ElementContent, Root } from 'hast';
import { elementOf, rewriteChildren } from './treeWalk.ts';

declare module 'hast' {
  interface TextData {
    /** The text was written as an HTML tag. */
    isHtml?: boolean;
  }
}

const voidTags = ['br', 'wbr'];

/** The tags that a text may use, each with its canonical name. None takes attributes. */
const canonicalNames = new Map([
  ...[...voidTags, 'strong', 'em', 'del', 'u', 'sub', 'sup', 'kbd', 'mark', 'code'].map(
    (name) => [name, name] as const,
  ),
  ['b', 'strong'],
  ['i', 'em'],
  ['s', 'del'],
]);

const MOST_OPEN_TAGS = 16;

function inlineTagOf(token: string): { name: string; isClosing: boolean } | null {
  const [, slash, written = ''] = /^<(\/?)([a-z]+) ?\/?>$/i.exec(token) ?? [];
  const name = canonicalNames.get(written.toLowerCase());
  return name === undefined ? null : { name, isClosing: slash === '/' };
}

/** A recognised tag that takes content. */
export function pairedInlineTagOf(token: string): ReturnType<typeof inlineTagOf> {
  const tag = inlineTagOf(token);
  return tag && !voidTags.includes(tag.name) ? tag : null;
}

function pairTags(children: ElementContent[]): ElementContent[] {
  const paired: ElementContent[] = [];
  const open: { name: string; index: number }[] = [];
  for (const child of children) {
    const tag = child.type === 'text' && child.data?.isHtml ? inlineTagOf(child.value) : null;
    const top = open.at(-1);
    if (tag && voidTags.includes(tag.name)) {
      if (!tag.isClosing) paired.push(elementOf(tag.name));
    } else if (tag?.isClosing && top?.name === tag.name) {
      open.pop();
      paired.push(elementOf(tag.name, {}, paired.splice(top.index).slice(1)));
    } else {
      if (tag && !tag.isClosing && open.length < MOST_OPEN_TAGS)
        open.push({ name: tag.name, index: paired.length });
      paired.push(child);
    }
  }
  return paired;
}

/** Properly paired tags become elements; all others stay the text they are. */
export const pairInlineHtmlTags = (tree: Root): void => rewriteChildren(tree, pairTags);
