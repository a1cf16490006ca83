import { Mark, type Node } from '@tiptap/pm/model';

export interface TextRuns {
  units: string;
  linkRuns: { start: number; end: number; marks: readonly Mark[] }[];
}

/** Zero-width spaces, word joiners and soft hyphens, which pages put into their text for layout. */
const ignorable = /[\u00AD\u200B\u2060\uFEFF]/g;

/** A node's text, and where in it the marked stretches lie. */
export function textRunsOf(root: Node): TextRuns {
  const runs: TextRuns = { units: '', linkRuns: [] };
  let open = { start: 0, marks: Mark.none };
  const closeRun = () => {
    const end = runs.units.length;
    if (open.marks.length > 0 && end > open.start) runs.linkRuns.push({ ...open, end });
  };
  root.descendants(({ isInline, marks, text = '' }) => {
    if (isInline && !Mark.sameSet(marks, open.marks)) {
      closeRun();
      open = { start: runs.units.length, marks };
    }
    runs.units += text.replace(ignorable, '');
  });
  closeRun();
  return runs;
}
