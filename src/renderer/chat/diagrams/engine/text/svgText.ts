import type { Point } from '../geometry.ts';
import { ink } from '../palette.ts';
import { type Attributes, type Content, element, escapeText, joinMarkup, type Markup } from '../svgWriter.ts';
import { drawIcon } from './icons.ts';
import {
  blockOf,
  CODE,
  CODE_FONT,
  EMPHASIS,
  RAISED,
  type Run,
  SHIFTED_SIZE,
  SHIFTS,
  STRIKE,
  STRONG,
  type TextBlock,
  UNDERLINE,
} from './runs.ts';

function styleAttributes(style: number): Attributes {
  const lines = [style & UNDERLINE && 'underline', style & STRIKE && 'line-through'].filter(Boolean);
  return {
    ...(style & STRONG && { 'font-weight': 600 }),
    ...(style & EMPHASIS && { 'font-style': 'italic' }),
    ...(style & CODE && { 'font-family': CODE_FONT }),
    ...(style & SHIFTS && {
      'font-size': `${SHIFTED_SIZE}em`,
      'baseline-shift': style & RAISED ? '0.45em' : '-0.25em',
    }),
    ...(lines.length > 0 && { 'text-decoration': lines.join(' ') }),
  };
}

export function writeSvgText(
  block: TextBlock,
  left: number,
  top: number,
  attributes: Attributes = {},
): Markup {
  const { lines, lineHeight, size } = block;
  // A shift has no effect on a whole text element.
  const common = lines.flat().reduce((bits, run) => bits & run.style, ~SHIFTS);

  function writeRuns(runs: readonly Run[], x: number, middle: number): Content {
    const spans = runs
      .flatMap((run) => run.parts ?? [run])
      .map(({ text, style }) =>
        style & ~common
          ? element('tspan', styleAttributes(style & ~common), escapeText(text))
          : escapeText(text),
      );
    return (
      runs.some((run) => run.text !== '') &&
      element(
        'text',
        {
          x,
          y: middle + 0.35 * size,
          'font-size': size,
          'text-anchor': 'start',
          'xml:space': 'preserve',
          ...styleAttributes(common),
          ...attributes,
        },
        spans,
      )
    );
  }

  function writeWithIcons(runs: readonly Run[], middle: number): Content {
    let x = left;
    return runs.map((run) => {
      x += run.width;
      return run.kind === 'icon'
        ? drawIcon(run.text, { x: x - run.width / 2, y: middle }, size, attributes.fill ?? ink.text)
        : writeRuns([run], x - run.width, middle);
    });
  }

  return joinMarkup(
    lines.map((runs, index) => {
      const middle = top + (index + 0.5) * lineHeight;
      return runs.some((run) => run.kind === 'icon')
        ? writeWithIcons(runs, middle)
        : writeRuns(runs, left, middle);
    }),
  );
}

const SHARE_BEFORE = { start: 0, middle: 0.5, end: 1 };

/** The block's middle is at the point's height; each line starts, centres or ends at the point. */
export const writeLabel = (
  block: TextBlock,
  { x, y }: Point,
  attributes: Attributes = {},
  align: keyof typeof SHARE_BEFORE = 'middle',
): Markup =>
  joinMarkup(
    block.lines.map((line, index) => {
      const width = block.widths[index] ?? 0;
      return writeSvgText(
        blockOf([line], [width], block),
        x - width * SHARE_BEFORE[align],
        y - block.height / 2 + index * block.lineHeight,
        attributes,
      );
    }),
  );

/** Keeps a text readable where a line runs behind it. */
export const haloOf = (colour: string): Attributes => ({
  stroke: colour,
  'stroke-width': 6,
  'stroke-linejoin': 'round',
  'paint-order': 'stroke',
});
