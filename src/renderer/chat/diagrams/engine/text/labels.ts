import { type MarkupState, parseInlineMarkup } from './inlineMarkup.ts';
import { hasIcon } from './icons.ts';
import { formulaPartsOf } from './formula.ts';
import { blockOf, type Run, type TextBlock, type TextMeasurer } from './runs.ts';
import { wrapCharacters, wrapWords } from './wrapping.ts';

export const TEXT_SIZE = 13;
export const MINOR_SIZE = 12;

export interface LabelOptions {
  size?: number;
  style?: number;
  maxWidth?: number;
  /** Shown as written, like the signature of a method. */
  isLiteral?: boolean;
}

/** Reads a label's markup, measures it and breaks it into lines. */
export type Labeller = (text: string, options?: LabelOptions) => TextBlock;

/** Matches formulas too, since their commands may begin like a line break, as `\neq` does. */
const FORMULA_OR_BREAK = /\$\$.+?\$\$|<br\s*\/?>|\\n/gi;
const ICON_OR_FORMULA = /(\bfa[bklrs]?:fa-[\w-]+|\$\$.+?\$\$)/;

export function createLabeller(measurer: TextMeasurer): Labeller {
  function runsOf(line: string, size: number, isMarkdown: boolean, base: number, state: MarkupState): Run[] {
    const runs: Run[] = [];
    for (const [index, piece] of line.split(ICON_OR_FORMULA).entries()) {
      if (index % 2 === 0) parseInlineMarkup(runs, piece, isMarkdown, base, state);
      else if (piece.startsWith('$$')) {
        const text = piece.slice(2, -2);
        const parts = formulaPartsOf(text);
        const width = parts.reduce((px, part) => px + measurer.width(part.text, size, part.style), 0);
        runs.push({ kind: 'math', text, style: 0, width, parts });
      } else {
        const text = piece.slice(piece.indexOf('-') + 1);
        if (hasIcon(text)) runs.push({ kind: 'icon', text, style: base, width: 0 });
      }
    }
    return runs;
  }

  return (text, { size = TEXT_SIZE, style = 0, maxWidth = 200, isLiteral = false } = {}) => {
    const markdown = /^`(.*)`$/s.exec(text)?.[1];
    const state: MarkupState = { style, shifts: [] };
    const written: Run[][] = isLiteral
      ? [[{ kind: 'text', text, style, width: 0 }]]
      : (markdown ?? text)
          .replaceAll(FORMULA_OR_BREAK, (piece) => (piece.startsWith('$$') ? piece : '\n'))
          .split('\n')
          .map((line) => runsOf(line.trim(), size, markdown !== undefined, style, state));
    const lines: Run[][] = [];
    const widths: number[] = [];
    for (const runs of written) wrapWords(runs, measurer, size, maxWidth, lines, widths);
    return wrapCharacters(
      blockOf(lines, widths, { size, lineHeight: Math.round(size * 1.38) }),
      measurer,
      maxWidth,
    );
  };
}

/** A label that is narrower than this breaks words. */
export const widestWordIn = (label: Labeller, text: string, options: LabelOptions = {}): number =>
  label(text.replace(/\s+/g, '\n'), { ...options, maxWidth: Infinity }).width;
