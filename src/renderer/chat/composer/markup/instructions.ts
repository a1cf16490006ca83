import type { Mark } from '../../../client/answers/imageMarks.ts';
import { numberedMarksOf } from './marks.ts';

export interface MarkupSummary {
  hasDrawing: boolean;
  comments: readonly string[];
}

export const markupSummaryOf = (marks: readonly Mark[]): MarkupSummary => ({
  hasDrawing: marks.some(({ kind }) => kind === 'stroke'),
  comments: numberedMarksOf(marks).map(({ comment }) => comment),
});

/** For the Bot, and so in English whatever the user's language. */
export function imageMarkupInstructionsOf({ hasDrawing, comments }: MarkupSummary): string[] {
  if (!hasDrawing && comments.length === 0) return [];
  const commentLines = [
    '- Numbered comments. A number on a dashed box is about everything inside the box; a number on its own points at one spot:',
    ...comments.map(
      (comment, index) => `  ${index + 1}. ${comment.replace(/\s+/g, ' ').trim() || '(no comment)'}`,
    ),
  ];
  return [
    'Edit the attached image. I marked it up:',
    ...(hasDrawing ? ['- My pencil marks show where to make the change.'] : []),
    ...(comments.length > 0 ? commentLines : []),
    "Keep everything I didn't mark unchanged. Don't draw my marks into the result.",
  ];
}
