import type { Editor, JSONContent } from '@tiptap/core';
import { Fragment, Node, type NodeType } from '@tiptap/pm/model';

// A parser of markdown knows nothing of what the editor's nodes may hold.

type Schema = Pick<Editor, 'schema'>;

/** Replaces blocks among inline content with their own inline children. */
export function repairInlineContent(editor: Schema, nodes: readonly JSONContent[]): number {
  const { nodes: types } = editor.schema;
  const isInline = ({ type = '' }: JSONContent) => types[type]?.isInline === true;
  let repaired = 0;
  for (const node of nodes) {
    repaired += repairInlineContent(editor, node.content ?? []);
    if (!node.content || !types[node.type ?? '']?.inlineContent || node.content.every(isInline)) continue;
    node.content = node.content.flatMap((child) =>
      isInline(child) ? [child] : (child.content ?? []).filter(isInline),
    );
    repaired++;
  }
  return repaired;
}

/** Wraps or fills up children until their parent accepts them. What can't be made valid stays as it is. */
export function repairBlockContent(editor: Schema, nodes: readonly JSONContent[]): number {
  const { schema } = editor;
  let repaired = 0;
  for (const node of nodes) {
    repaired += repairBlockContent(editor, node.content ?? []);
    const type = schema.nodes[node.type ?? ''];
    if (!type || type.inlineContent || accepts(schema, type, node.content ?? [])) continue;
    const wrapped = wrapInline(schema, node.content ?? []);
    const first = type.contentMatch.defaultType?.createAndFill();
    const content = [wrapped, ...(first ? [[first.toJSON() as JSONContent, ...wrapped]] : [])].find(
      (children) => accepts(schema, type, children),
    );
    if (!content) continue;
    node.content = content;
    repaired++;
  }
  return repaired;
}

function accepts(schema: Editor['schema'], type: NodeType, children: readonly JSONContent[]): boolean {
  try {
    return type.validContent(Fragment.from(children.map((child) => Node.fromJSON(schema, child))));
  } catch {
    return false;
  }
}

/** Inline content between blocks becomes paragraphs. */
function wrapInline(schema: Editor['schema'], children: readonly JSONContent[]): JSONContent[] {
  const blocks: JSONContent[] = [];
  let open: JSONContent[] | null = null;
  for (const child of children) {
    if (!schema.nodes[child.type ?? '']?.isInline) {
      open = null;
      blocks.push(child);
    } else if (open) open.push(child);
    else blocks.push({ type: 'paragraph', content: (open = [child]) });
  }
  return blocks;
}
