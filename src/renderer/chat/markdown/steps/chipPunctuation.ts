import type { ElementContent, Root } from 'hast';
import { classifyChipLink } from '../../chips/classifyChipLink.ts';
import { leadingPunctuationOf } from '../../chips/leadingPunctuation.ts';
import { elementOf, rewriteChildren, textOf } from './treeWalk.ts';

/** Kinds of links that wrap like words. The others are drawn in one block. */
const flowingKinds = ['prose', 'external', 'share'];

function isChip(node: ElementContent): boolean {
  if (node.type !== 'element' || node.tagName !== 'a' || typeof node.properties.href !== 'string')
    return false;
  return !flowingKinds.includes(classifyChipLink(node.properties.href, textOf(node)).kind);
}

function bind(children: ElementContent[]): ElementContent[] {
  return children.map((node, index) => {
    if (!isChip(node)) return node;
    const after = children[index + 1];
    const next = after?.type === 'element' && after.tagName === 'tamb-mentions' ? after.children[0] : after;
    const punctuation = next?.type === 'text' ? leadingPunctuationOf(next.value) : '';
    if (next?.type === 'text') next.value = next.value.slice(punctuation.length);
    return elementOf('tamb-bound-chip', { punctuation }, [node]);
  });
}

/** A chip takes the punctuation that follows it, so that no line begins with that. */
export const bindChipPunctuation = (tree: Root): void => rewriteChildren(tree, bind);
