import type { CSSProperties } from 'react';

/** The sizes of prose, in px. Rows are placed by these before they are painted, so the style sheet has no others. */
export const proseMeasures = {
  linePx: 22,
  blockGapPx: 12,
  listItemGapPx: 4,
  /** For each level of a list. */
  listIndentPx: 24,
  quoteIndentPx: 14,
  headingLinePx: 26,
  /** Font sizes of the two highest headings. The others have that of the text. */
  heading1FontPx: 20,
  heading2FontPx: 17,
  /** Above a heading that follows another block, beside the gap. */
  headingLeadPx: 8,
  rulePx: 1,
  codeLinePx: 21,
  /** What a code block has around its lines: header, padding and border. */
  codeFramePx: 54,
  tableLinePx: 18,
  /** Padding of a table's cell, left and right together. */
  tableCellInlinePaddingPx: 32,
  /** Top and bottom together. */
  tableCellBlockPaddingPx: 20,
  tableMaxWidthPx: 960,
} as const;

const variableOf = (name: string) =>
  `--tamb-prose-${name.replace(/Px$/, '').replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)}`;

/** The measures for the style sheet: `blockGapPx` is `--tamb-prose-block-gap`. */
export const proseVariables: CSSProperties = Object.fromEntries(
  Object.entries(proseMeasures).map(([name, px]) => [variableOf(name), `${px}px`]),
);
