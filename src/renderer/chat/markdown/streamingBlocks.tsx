import type { ReactElement, ReactNode } from 'react';
import { textStart } from '../../../foundation/plain-text/textStart.ts';
import { MarkdownList } from './elements/lists.tsx';
import { cutIntoPieces, type Piece } from './pieces/cutIntoPieces.ts';
import { drawAsText, type DrawnBlock, drawPiece } from './pieces/drawPiece.tsx';
import {
  isTooCostlyToParse,
  markdownWeightOf,
  WEIGHT_PER_TASK,
  withoutEndlessBlanks,
} from './pieces/pieceLimits.ts';
import type { ParseMode } from './plugins.ts';
import { hasDefinitions } from './syntax/linePatterns.ts';

// A text is held as a row of pieces, each parsed when it is first shown. When the text grows, the pieces that
// stayed the same keep their elements, which React then skips: an update costs what its last paragraph or item does.

interface HeldPiece {
  piece: Piece;
  isGrowing: boolean;
  weight: number;
  draw(): DrawnBlock[];
  blocks?: DrawnBlock[];
}

export interface PiecedText {
  content: string;
  mode: ParseMode;
  isStreaming: boolean;
  pieces: readonly HeldPiece[];
}

/** Beyond this many pieces, the rest is shown as it is written. */
const MOST_PIECES = 1500;
const TEXT_SLICE_CHARACTERS = 10_000;
/** Half a line can't be told from the whole, so the cuts near the end are made again. */
const UNSETTLED_PIECES = 2;

/** Takes over from `earlier` whatever the new content still begins with. */
export function piecedTextOf(
  content: string,
  mode: ParseMode,
  isStreaming: boolean,
  earlier?: PiecedText,
): PiecedText {
  if (!isStreaming && needsWholeParse(content)) {
    const whole: Piece = { start: 0, kind: 'blocks', text: content, openFence: null };
    return { content, mode, isStreaming, pieces: [hold(whole, mode, false)] };
  }
  const known = earlier?.mode === mode && content.startsWith(earlier.content) ? earlier.pieces : [];
  const resumeAt = resumeIndexOf(known);
  const pieces = known.slice(0, resumeAt);
  for (const piece of cutIntoPieces(content, known[resumeAt]?.piece)) {
    if (pieces.length >= MOST_PIECES) {
      pieces.push(...holdAsText({ ...piece, text: content.slice(piece.start) }));
      break;
    }
    const isGrowing = isStreaming && piece.start + piece.text.length === content.length;
    const old = known[pieces.length];
    if (old?.isGrowing === isGrowing && isSamePiece(old.piece, piece)) pieces.push(old);
    else if (piece.kind !== 'fence' && withoutEndlessBlanks(piece.text).length > 3 * TEXT_SLICE_CHARACTERS)
      pieces.push(...holdAsText(piece));
    else pieces.push(hold(piece, mode, isGrowing));
  }
  return { content, mode, isStreaming, pieces };
}

/** A definition serves references anywhere in the text. While the text grows they wait for its end. */
const needsWholeParse = (content: string) =>
  content.length < WEIGHT_PER_TASK && hasDefinitions(content) && !isTooCostlyToParse(content);

const isSamePiece = (one: Piece, other: Piece) =>
  one.start === other.start && one.kind === other.kind && one.text === other.text;

/** The slices of one piece all name that piece, so a cut resumes at the first of them. */
function resumeIndexOf(pieces: readonly HeldPiece[]): number {
  let index = pieces.length;
  for (let count = 0; count < UNSETTLED_PIECES && index > 0; count++) {
    const piece = pieces[--index]?.piece;
    while (index > 0 && pieces[index - 1]?.piece === piece) index--;
  }
  return index;
}

/** In a short block nearly every character can be an element; a long one draws only the lines in sight. */
const fenceWeightOf = (text: string) => 500 + 2 * Math.min(text.length, 10_000) + text.length / 4;

const hold = (piece: Piece, mode: ParseMode, isGrowing: boolean): HeldPiece => ({
  piece,
  isGrowing,
  weight:
    piece.kind === 'fence' ? fenceWeightOf(piece.text) : markdownWeightOf(withoutEndlessBlanks(piece.text)),
  draw: () => drawPiece(piece, { mode, isGrowing }),
});

/** Laying out a long text takes time too, so it comes in slices. */
function holdAsText(piece: Piece): HeldPiece[] {
  const slices: HeldPiece[] = [];
  for (let at = 0, end; at < piece.text.length; at = end) {
    const most = textStart(piece.text.slice(at), TEXT_SLICE_CHARACTERS);
    const isLast = at + TEXT_SLICE_CHARACTERS >= piece.text.length;
    const lineEnd = most.lastIndexOf('\n') + 1;
    end = isLast ? piece.text.length : at + (lineEnd > most.length / 2 ? lineEnd : most.length);
    const slice = { start: piece.start + at, text: withoutEndlessBlanks(piece.text.slice(at, end)) };
    slices.push({ piece, isGrowing: false, weight: TEXT_SLICE_CHARACTERS, draw: () => drawAsText(slice) });
  }
  return slices;
}

/** The elements of the first pieces, until they weigh as much as allowed. */
export function elementsWithin(
  { pieces }: PiecedText,
  allowance: number,
): { elements: ReactElement[]; weight: number } {
  const elements: ReactElement[] = [];
  let weight = 0;
  let list: { key: string; start: number | null; items: ReactNode[] } | null = null;
  const endList = () => {
    if (list)
      elements.push(
        <MarkdownList key={list.key} start={list.start} count={list.items.length}>
          {list.items}
        </MarkdownList>,
      );
    list = null;
  };

  for (const held of pieces) {
    if (weight >= allowance) break;
    weight += held.weight;
    held.blocks ??= held.draw();
    for (const block of held.blocks) {
      const continuesList = held.piece.kind === 'item' && block === held.blocks[0];
      if (list && continuesList && block.kind === 'list') list.items.push(...block.items);
      else {
        endList();
        if (block.kind === 'list') list = { ...block, items: [...block.items] };
        else elements.push(block.element);
      }
    }
  }
  endList();
  return { elements, weight };
}
