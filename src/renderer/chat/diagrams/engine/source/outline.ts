import type { Statement } from './statements.ts';

export interface OutlineItem {
  statement: Statement;
  children: OutlineItem[];
}

/** Statements as trees: each belongs to the last one before it that is indented less. */
export function outlineOf(statements: readonly Statement[]): OutlineItem[] {
  const roots: OutlineItem[] = [];
  const open: OutlineItem[] = [];
  for (const statement of statements) {
    while ((open.at(-1)?.statement.indent ?? -1) >= statement.indent) open.pop();
    const item = { statement, children: [] };
    (open.at(-1)?.children ?? roots).push(item);
    open.push(item);
  }
  return roots;
}
