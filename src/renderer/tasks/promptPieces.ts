import type { RichTextNode } from '../client/rich-text/richTextDoc.ts';

export type PromptPiece = { kind: 'text'; text: string } | { kind: 'mention'; id?: string; label: string };

const BLOCKS = new Set(['paragraph', 'heading', 'codeBlock', 'blockquote', 'listItem', 'hardBreak']);

export function promptPiecesOf({ type, text = '', attrs = {}, content = [] }: RichTextNode): PromptPiece[] {
  const { id, label } = attrs;
  if (type === 'text') return [{ kind: 'text', text }];
  if (type === 'mention') return [{ kind: 'mention', ...(id && { id }), label: label ?? id ?? '' }];
  if (type === 'workflowReference' || type === 'todoReference') return [{ kind: 'text', text: label ?? '' }];
  const inner = content.flatMap(promptPiecesOf);
  return BLOCKS.has(type) ? [{ kind: 'text', text: ' ' }, ...inner] : inner;
}

export const collapseWhiteSpace = (text: string): string => text.replace(/\s+/g, ' ');

/** As one line: neighbouring texts joined, single blanks, and none at the ends. */
export function normalisePromptPieces(pieces: readonly PromptPiece[]): PromptPiece[] {
  const joined: PromptPiece[] = [];
  for (const piece of pieces) {
    const last = joined.at(-1);
    if (piece.kind === 'text' && last?.kind === 'text') last.text += piece.text;
    else joined.push({ ...piece });
  }
  return joined.flatMap((piece, at): PromptPiece[] => {
    if (piece.kind === 'mention') return [piece];
    let text = collapseWhiteSpace(piece.text);
    if (at === 0) text = text.trimStart();
    if (at === joined.length - 1) text = text.trimEnd();
    return text === '' ? [] : [{ kind: 'text', text }];
  });
}
