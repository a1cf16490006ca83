import type { ElementContent, Root } from 'hast';
import { rewriteChildren } from './treeWalk.ts';

const inlineTags = ['a', 'br', 'code', 'del', 'em', 'strong'];

function unwrapped(node: ElementContent): ElementContent[] {
  if (node.type !== 'element' || inlineTags.includes(node.tagName)) return [node];
  const { source, alt } = node.properties;
  const words = source ?? alt;
  return typeof words === 'string' ? [{ type: 'text', value: words }] : node.children;
}

/** Every other element gives way to its content. */
export const keepInlineElements = (tree: Root): void =>
  rewriteChildren(tree, (children) => children.flatMap(unwrapped));
