import { countLinesByColumns } from '../../../rows/estimates/columns.ts';

// The parts of a request card, as `chat/answers/request.css` draws them.

const GAP_PX = 8;

export const requestBlocks = {
  /** Border and insets. */
  basePx: 30,
  /** The one line that is left of a settled request. */
  settledPx: 20,
  /** A `SourceCard` without a body. */
  compactPx: 46,
  actionsPx: 44,
  textLinePx: 16,
} as const;

export const characterLines = (text: string, charactersPerLine = 72): number =>
  text
    .split('\n')
    .reduce((lines, line) => lines + Math.max(1, countLinesByColumns(line, charactersPerLine)), 0);

/** The title, and paragraphs of supporting text of a line each. */
export const headerHeight = (bodyLines: number, titleLines = 1): number =>
  Math.max(28, 22 * titleLines) + bodyLines * (requestBlocks.textLinePx + GAP_PX);

export const detailsHeight = (...heights: number[]): number =>
  heights.reduce((px, height) => px + (height > 0 ? height + GAP_PX : 0), 0);

/** A `WholeText` in its box, where a run of empty lines is one mark. */
export const wholeTextHeight = (text: string): number =>
  text === '' ? 0 : 16 + 20 * characterLines(text.replace(/\n{4,}/g, '\n'));

export const openCardHeight = (bodyLines: number, ...details: number[]): number =>
  requestBlocks.basePx + headerHeight(bodyLines) + detailsHeight(...details) + requestBlocks.actionsPx;
