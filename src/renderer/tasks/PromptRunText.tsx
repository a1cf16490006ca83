import { useMemo } from 'react';
import { NodeMentionChip } from '../chat/chips/mentionChips.tsx';
import type { PromptContent } from '../client/rich-text/promptDocument.ts';
import { parseRichTextDoc } from '../client/rich-text/richTextDoc.ts';
import { collapseWhiteSpace, normalisePromptPieces, promptPiecesOf } from './promptPieces.ts';

/** A prompt on one line, with its mentions as chips. */
export function PromptRunText({ prompt, richText = '' }: PromptContent) {
  const pieces = useMemo(() => normalisePromptPieces(promptPiecesOf(parseRichTextDoc(richText))), [richText]);
  if (!pieces.some(({ kind }) => kind === 'mention')) return collapseWhiteSpace(prompt).trim();
  return pieces.map((piece, at) =>
    piece.kind === 'text' ? (
      piece.text
    ) : (
      <NodeMentionChip key={at} id={piece.id} label={piece.label} isInteractive={false} />
    ),
  );
}
