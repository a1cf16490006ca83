import type { Element, Root } from 'hast';
import type { ReactElement, ReactNode } from 'react';
import { attemptSync } from '../../../../foundation/attemptSync.ts';
import { closesFence, fenceOpenedBy } from '../../../../foundation/plain-text/codeRanges.ts';
import { TRANSCRIPT_MARKDOWN_COMPONENTS } from '../components.tsx';
import { MessageCode } from '../../code/MessageCode.tsx';
import { elementOfTree } from '../elementOfTree.ts';
import { parseMarkdown, type ParseMode } from '../plugins.ts';
import { markGrowingEnd } from '../steps/growingEnd.ts';
import { childElements } from '../steps/treeWalk.ts';
import { guardOrderedListNumbering } from '../syntax/listNumbering.ts';
import type { Piece } from './cutIntoPieces.ts';
import { mendGrowingText, withoutHalfFence } from './mendGrowingText.ts';
import { isTooCostlyToParse, withoutEndlessBlanks } from './pieceLimits.ts';

/** A top-level block. A list stays in parts, since the pieces after it may bring more items. */
export type DrawnBlock =
  | { kind: 'element'; element: ReactElement }
  | { kind: 'list'; key: string; start: number | null; items: readonly ReactNode[] };

export interface DrawOptions {
  mode: ParseMode;
  /** The piece is the last of a text that still grows. */
  isGrowing: boolean;
  /** Definitions, which draw nothing themselves. */
  preamble: string;
}

export function drawPiece(piece: Piece, { mode, isGrowing, preamble }: DrawOptions): DrawnBlock[] {
  if (piece.kind === 'fence') return [{ kind: 'element', element: drawFence(piece, isGrowing) }];
  const text = withoutEndlessBlanks(piece.text);
  if (isTooCostlyToParse(text)) return drawAsText({ start: piece.start, text });
  const source = guardOrderedListNumbering(isGrowing ? mendGrowingText(text, piece.openFence) : text);
  const parsed = attemptSync(() => parseMarkdown(preamble + source, mode));
  if (!parsed.ok) return drawAsText({ start: piece.start, text });
  if (isGrowing) markGrowingEnd(parsed.value, piece.openFence !== null);
  return blocksOf(parsed.value, piece.start);
}

export const drawAsText = ({ start, text }: Pick<Piece, 'start' | 'text'>): DrawnBlock[] => [
  {
    kind: 'element',
    element: (
      <p key={`${start}:text`} className="tamb-markdown-plain" dir="auto">
        {text.trimEnd()}
      </p>
    ),
  },
];

function blocksOf(tree: Root, pieceStart: number): DrawnBlock[] {
  const draw = (node: Element, key: string) => elementOfTree(node, TRANSCRIPT_MARKDOWN_COMPONENTS, key);
  return childElements(tree).map((node, index): DrawnBlock => {
    const key = `${pieceStart}:${index}`;
    if (node.tagName !== 'ul' && node.tagName !== 'ol') return { kind: 'element', element: draw(node, key) };
    return {
      kind: 'list',
      key,
      start: node.tagName === 'ol' ? Number(node.properties.start ?? 1) : null,
      items: childElements(node).map((item, place) => draw(item, `${key}:${place}`)),
    };
  });
}

/** Code needs no parser, however long it is. */
function drawFence({ start, text, openFence }: Piece, isGrowing: boolean): ReactElement {
  const [opening = '', ...lines] = (isGrowing && openFence ? withoutHalfFence(text) : text).split(/\r?\n/);
  const run = fenceOpenedBy(opening)?.run ?? '';
  const end =
    openFence === null ? lines.findLastIndex((line) => closesFence(line, { run, indent: 0 })) : lines.length;
  const code = lines.slice(0, end).join('\n');
  const isInfoWhole = !isGrowing || text.includes('\n');
  return (
    <MessageCode
      key={`${start}:fence`}
      code={openFence === null ? code : code.replace(/\n$/, '')}
      info={isInfoWhole ? opening.slice(run.length).trim() : ''}
      isGrowing={isGrowing && openFence !== null}
    />
  );
}
