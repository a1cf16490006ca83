/** A piece of a Bot's text. Whatever isn't known stands as it was written. */
export type ProseBlock =
  | { kind: 'paragraph' | 'heading'; text: string }
  | { kind: 'list'; items: { marker: string; depth: number; text: string }[] }
  /** The first row names the columns. */
  | { kind: 'table'; rows: string[][] }
  /** Keeps its lines and spaces. */
  | { kind: 'verbatim'; text: string };

const fence = /^\s*```/;
const heading = /^#{1,6}\s+(.*)$/;
const item = /^(\s*)([-*+]|\d+[.)])\s+(.*)$/;
const tableRule = /^[\s|:-]+$/;

export function proseBlocksOf(content: string): readonly ProseBlock[] {
  const blocks: ProseBlock[] = [];
  /** The block that the next line may go on with. */
  let open: ProseBlock | null = null;
  let isFenced = false;
  const add = (block: ProseBlock) => {
    blocks.push(block);
    open = block;
  };
  const extend = (kind: 'paragraph' | 'verbatim', line: string) => {
    if (open?.kind === kind) open.text += `\n${line}`;
    else add({ kind, text: line });
  };

  for (const line of content.split('\n')) {
    const [, title] = heading.exec(line) ?? [];
    const [, indent = '', marker, text = ''] = item.exec(line) ?? [];
    const trimmed = line.trim();
    if (fence.test(line)) {
      isFenced = !isFenced;
      open = null;
    } else if (isFenced) extend('verbatim', line);
    else if (trimmed === '') open = null;
    else if (trimmed.startsWith('|')) {
      const table = open as ProseBlock | null;
      const cells = trimmed.replaceAll(/^\||\|$/g, '').split('|');
      const row = cells.map((cell) => cell.trim());
      if (table?.kind !== 'table') add({ kind: 'table', rows: [row] });
      else if (!tableRule.test(trimmed)) table.rows.push(row);
    } else if (title !== undefined) {
      add({ kind: 'heading', text: title });
      open = null;
    } else if (marker !== undefined) {
      const entry = { marker: /\d/.test(marker) ? marker : '•', depth: Math.floor(indent.length / 2), text };
      const list = open as ProseBlock | null;
      if (list?.kind === 'list') list.items.push(entry);
      else add({ kind: 'list', items: [entry] });
    } else extend('paragraph', line);
  }
  return blocks;
}
