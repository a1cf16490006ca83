import type { Element, ElementContent, Nodes, Properties, Root } from 'hast';

export type TreeParent = Root | Element;

export const elementOf = (
  tagName: string,
  properties: Properties = {},
  children: ElementContent[] = [],
): Element => ({
  type: 'element',
  tagName,
  properties,
  children,
});

/** Markdown has no document types, the one kind of child that only a root can have. */
export const contentOf = (parent: TreeParent): ElementContent[] => parent.children as ElementContent[];

export const childElements = (parent: TreeParent | undefined, tagName?: string): Element[] =>
  (parent?.children ?? []).filter(
    (child): child is Element =>
      child.type === 'element' && (tagName === undefined || child.tagName === tagName),
  );

export const isBlankText = (node: Nodes): boolean => node.type === 'text' && node.value.trim() === '';

export function textOf(node: Nodes | undefined): string {
  if (node?.type === 'text') return node.value;
  return node && 'children' in node ? node.children.map(textOf).join('') : '';
}

/** Gives every parent new children, the innermost first. Elements of the `closed` tags are left as they are. */
export function rewriteChildren(
  parent: TreeParent,
  rewrite: (children: ElementContent[]) => ElementContent[],
  closed: readonly string[] = [],
): void {
  for (const child of parent.children)
    if (child.type === 'element' && !closed.includes(child.tagName)) rewriteChildren(child, rewrite, closed);
  parent.children = rewrite(contentOf(parent));
}
