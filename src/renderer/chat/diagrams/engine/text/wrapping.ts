import { sumOf } from '../../../../../foundation/sumOf.ts';
import { blockOf, ICON_WIDTH, type Run, type TextBlock, type TextMeasurer } from './runs.ts';

const SOFT_HYPHEN = '\u00ad';
/** An ideograph, or a word up to a hyphen; each with the blanks behind it. */
const BREAK_UNIT =
  /[\u3040-\u9fff][\u3001\u3002\uff0c]?[ \t]*|[^ \t\u00ad\u3040-\u9fff-]+[\u00ad-]?[ \t]*|[\u00ad-][ \t]*|[ \t]+/g;

const widthOf = (line: readonly Run[]) => sumOf(line.map((run) => run.width));

/** Collects runs into lines. Text of one style is measured as a whole, so that kerning counts. */
function createLineFiller(measurer: TextMeasurer, size: number, lines: Run[][], widths: number[]) {
  let line: Run[] = [];
  const rewrite = (run: Run, text: string) =>
    Object.assign(run, { text, width: measurer.width(text, size, run.style) });
  const joinable = (style: number) =>
    [line.at(-1)].find((last) => last?.kind === 'text' && last.style === style);

  function close({ withHyphen = false } = {}): void {
    const last = line.at(-1);
    if (last?.kind === 'text')
      rewrite(last, (withHyphen ? last.text.replace(/\u00ad$/, '-') : last.text).trimEnd());
    lines.push(line);
    widths.push(widthOf(line));
    line = [];
  }

  return {
    close,
    isEmpty: () => line.length === 0,
    width: () => widthOf(line),
    widthWith(text: string, style: number): number {
      const last = joinable(style);
      return widthOf(line) - (last?.width ?? 0) + measurer.width((last?.text ?? '') + text, size, style);
    },
    addText(text: string, style: number): void {
      const last = joinable(style);
      if (last) rewrite(last, last.text + text);
      else if (text) line.push({ kind: 'text', text, style, width: measurer.width(text, size, style) });
    },
    addAtomic(run: Run, maxWidth: number): void {
      const width = run.kind === 'icon' ? ICON_WIDTH * size : run.width;
      if (line.length > 0 && widthOf(line) + width > maxWidth) close();
      line.push({ ...run, width });
    },
  };
}

export function wrapWords(
  runs: readonly Run[],
  measurer: TextMeasurer,
  size: number,
  maxWidth: number,
  lines: Run[][],
  widths: number[],
): void {
  const filler = createLineFiller(measurer, size, lines, widths);
  const linesBefore = lines.length;
  for (const run of runs) {
    if (run.kind !== 'text') {
      filler.addAtomic(run, maxWidth);
      continue;
    }
    const units = run.text.match(BREAK_UNIT) ?? [];
    const needs = neededWidths(units, (text) => measurer.width(text, size, run.style), run === runs.at(-1));
    for (const [index, unit] of units.entries()) {
      const overflows = !filler.isEmpty() && filler.width() + (needs[index] ?? 0) > maxWidth;
      if (overflows) filler.close({ withHyphen: !/^\s/.test(unit) });
      filler.addText(overflows ? unit.trimStart() : unit, run.style);
    }
  }
  if (!filler.isEmpty() || lines.length === linesBefore) filler.close();
}

/** A unit that ends in a soft hyphen needs room either for a visible hyphen or for the rest of its word. */
function neededWidths(
  units: readonly string[],
  measure: (text: string) => number,
  isLastRun: boolean,
): number[] {
  let toNextBreak = isLastRun ? 0 : Infinity;
  return units
    .toReversed()
    .map((unit) => {
      const isSoft = unit.endsWith(SOFT_HYPHEN);
      const visible = isSoft ? unit.slice(0, -1) : unit.trimEnd();
      toNextBreak = measure(visible) + (isSoft ? toNextBreak : 0);
      return isSoft ? Math.min(toNextBreak, measure(`${visible}-`)) : toNextBreak;
    })
    .reverse();
}

/** For words that are wider than the label. */
export function wrapCharacters(block: TextBlock, measurer: TextMeasurer, maxWidth: number): TextBlock {
  if (block.width <= maxWidth) return block;
  const lines: Run[][] = [];
  const widths: number[] = [];
  const filler = createLineFiller(measurer, block.size, lines, widths);
  for (const line of block.lines) {
    if (widthOf(line) <= maxWidth) {
      lines.push(line);
      widths.push(widthOf(line));
      continue;
    }
    for (const run of line) {
      if (run.kind !== 'text') filler.addAtomic(run, maxWidth);
      else
        for (const character of run.text) {
          if (!filler.isEmpty() && filler.widthWith(character, run.style) > maxWidth) filler.close();
          filler.addText(character, run.style);
        }
    }
    filler.close();
  }
  return blockOf(lines, widths, block);
}
