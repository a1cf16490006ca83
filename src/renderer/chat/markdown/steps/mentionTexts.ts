import type { ElementContent, Root } from 'hast';
import { elementOf, rewriteChildren } from './treeWalk.ts';

const marked = (node: ElementContent): ElementContent =>
  node.type === 'text' && node.value.includes('@') ? elementOf('tamb-mentions', {}, [node]) : node;

/** Only marks the texts that may hold a mention: whom they name depends on the conversation, and trees are shared. */
export const markMentionTexts = (tree: Root): void =>
  rewriteChildren(tree, (children) => children.map(marked), ['a', 'code']);
