import type { Node } from '@tiptap/pm/model';

export interface BlockRange {
  from: number;
  to: number;
}

/** Where a document differs from the one before, widened to whole blocks. Null if it doesn't. */
export function changedBlocks(before: Node, doc: Node): BlockRange | null {
  const start = doc.content.findDiffStart(before.content);
  const end = doc.content.findDiffEnd(before.content);
  if (start === null || end === null) return null;
  // Where a text repeats itself, the end of the difference may be found before its start.
  const [first, last] = [doc.resolve(Math.min(start, end.a)), doc.resolve(Math.max(start, end.a))];
  return {
    from: first.depth > 0 ? first.before(1) : first.pos,
    to: last.depth > 0 ? last.after(1) : last.pos,
  };
}
