export const STRONG = 1;
export const EMPHASIS = 2;
export const UNDERLINE = 4;
export const STRIKE = 8;
export const CODE = 16;
export const LOWERED = 32;
export const RAISED = 64;
export const SHIFTS = LOWERED | RAISED;

export const SHIFTED_SIZE = 0.75;
export const ICON_WIDTH = 1.25;
export const CODE_FONT = 'ui-monospace, monospace';

/** An `icon` or `math` run is never broken. The text of an icon is its name. */
export interface Run {
  kind: 'text' | 'icon' | 'math';
  text: string;
  style: number;
  width: number;
  /** What a `math` run is written as. */
  parts?: readonly Pick<Run, 'text' | 'style'>[];
}

export interface TextBlock {
  lines: Run[][];
  widths: number[];
  width: number;
  height: number;
  lineHeight: number;
  size: number;
}

export interface TextMeasurer {
  width(text: string, size: number, style: number): number;
}

export const blockOf = (
  lines: Run[][],
  widths: number[],
  { size, lineHeight }: Pick<TextBlock, 'size' | 'lineHeight'>,
): TextBlock => ({
  lines,
  widths,
  width: Math.max(0, ...widths),
  height: lines.length * lineHeight,
  lineHeight,
  size,
});
