import type { ReactElement, ReactNode } from 'react';
import { lazy } from '../../../foundation/lazy.ts';
import { textStart } from '../../../foundation/plain-text/textStart.ts';
import { MarkdownList } from './elements/lists.tsx';
import { cutIntoPieces, type Piece } from './pieces/cutIntoPieces.ts';
import {
  type DefinitionUser,
  definitionsIn,
  notesOf,
  preambleOf,
  referencesIn,
  type SharedDefinitions,
  shareDefinitions,
} from './pieces/definitions.ts';
import { drawAsText, type DrawnBlock, drawPiece } from './pieces/drawPiece.tsx';
import { markdownWeightOf, withoutEndlessBlanks } from './pieces/pieceLimits.ts';
import type { ParseMode } from './plugins.ts';

// A text is held as a row of pieces, each parsed when it is first shown. When the text grows, the pieces that
// stayed the same keep their elements, which React then skips: an update costs what its last paragraph or item does.

interface HeldPiece extends DefinitionUser {
  piece: Piece;
  isGrowing: boolean;
  weight: number;
  /** What its preamble was made from. */
  shared?: SharedDefinitions;
  preamble: string;
  draw(preamble: string): DrawnBlock[];
  blocks?: DrawnBlock[] | undefined;
}

export interface PiecedText {
  content: string;
  mode: ParseMode;
  isStreaming: boolean;
  pieces: readonly HeldPiece[];
  notes: readonly HeldPiece[];
  shared: SharedDefinitions;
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

  const shared = shareDefinitions(pieces, isStreaming, earlier?.shared);
  const withPreamble = (held: HeldPiece): HeldPiece => {
    if (held.shared === shared) return held;
    const preamble = preambleOf(held, shared);
    return { ...held, shared, preamble, blocks: preamble === held.preamble ? held.blocks : undefined };
  };
  const notes = notesOf(shared).map((text, index) => {
    const piece: Piece = { start: -1 - index, kind: index > 0 ? 'item' : 'blocks', text, openFence: null };
    const old = earlier?.mode === mode ? earlier.notes[index] : undefined;
    return old && isSamePiece(old.piece, piece) ? old : hold(piece, mode, false);
  });
  return {
    content,
    mode,
    isStreaming,
    pieces: pieces.map(withPreamble),
    notes: notes.map(withPreamble),
    shared,
  };
}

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

const nothingShared = { definitions: [], references: () => [], preamble: '' };

function hold(piece: Piece, mode: ParseMode, isGrowing: boolean): HeldPiece {
  const { kind, text } = piece;
  return {
    piece,
    isGrowing,
    weight: kind === 'fence' ? fenceWeightOf(text) : markdownWeightOf(withoutEndlessBlanks(text)),
    draw: (preamble) => drawPiece(piece, { mode, isGrowing, preamble }),
    ...nothingShared,
    // Only whole lines define anything: half an address would redraw all its references with each new letter.
    ...(kind !== 'fence' && {
      definitions: definitionsIn(isGrowing ? text.slice(0, text.lastIndexOf('\n') + 1) : text),
      references: lazy(() => referencesIn(text)),
    }),
  };
}

/** Laying out a long text takes time too, so it comes in slices. */
function holdAsText(piece: Piece): HeldPiece[] {
  const slices: HeldPiece[] = [];
  for (let at = 0, end; at < piece.text.length; at = end) {
    const most = textStart(piece.text.slice(at), TEXT_SLICE_CHARACTERS);
    const isLast = at + TEXT_SLICE_CHARACTERS >= piece.text.length;
    const lineEnd = most.lastIndexOf('\n') + 1;
    end = isLast ? piece.text.length : at + (lineEnd > most.length / 2 ? lineEnd : most.length);
    const slice = { start: piece.start + at, text: withoutEndlessBlanks(piece.text.slice(at, end)) };
    slices.push({
      piece,
      isGrowing: false,
      weight: TEXT_SLICE_CHARACTERS,
      draw: () => drawAsText(slice),
      ...nothingShared,
    });
  }
  return slices;
}

/** The elements of the first pieces, until they weigh as much as allowed. */
export function elementsWithin({ pieces, notes }: PiecedText, allowance: number): Drawn {
  const drawn = drawWithin(pieces, allowance);
  if (notes.length === 0 || drawn.weight >= allowance) return drawn;
  const { elements, weight } = drawWithin(notes, allowance - drawn.weight);
  const section = (
    <section key="notes" className="footnotes">
      {elements}
    </section>
  );
  return { elements: [...drawn.elements, section], weight: drawn.weight + weight };
}

interface Drawn {
  elements: ReactElement[];
  weight: number;
}

function drawWithin(pieces: readonly HeldPiece[], allowance: number): Drawn {
  const elements: ReactElement[] = [];
  let weight = 0;
  /** `mayGoOn`: the list began its piece. Bullets after a numbered item in the same piece don't take the next item. */
  let list: { key: string; start: number | null; items: ReactNode[]; mayGoOn: boolean } | null = null;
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
    held.blocks ??= held.draw(held.preamble);
    for (const block of held.blocks) {
      const isFirst = block === held.blocks[0];
      if (list?.mayGoOn && held.piece.kind === 'item' && isFirst && block.kind === 'list')
        list.items.push(...block.items);
      else {
        endList();
        if (block.kind === 'list') list = { ...block, items: [...block.items], mayGoOn: isFirst };
        else elements.push(block.element);
      }
    }
  }
  endList();
  return { elements, weight };
}
