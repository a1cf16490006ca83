import type { Drawing } from '../../drawing.ts';
import { boxAround, boxAt, boxOf, type Frame, type Point } from '../../geometry.ts';
import { ink } from '../../palette.ts';
import { coordinates, element, type Markup } from '../../svgWriter.ts';
import { type Labeller, MINOR_SIZE, widestWordIn } from '../../text/labels.ts';
import type { TextBlock } from '../../text/runs.ts';
import { writeLabel } from '../../text/svgText.ts';

/** A name on an axis. Its share goes from 0 at the axis's start to 1 at its end. */
export interface Mark {
  share: number;
  name: string;
}

const GAP = 8;
const WIDEST_ASIDE = 130;
const LONGEST_SLANTED = 120;
const SLANT = -40;
const minor = { fill: ink.muted };

const turned = (degrees: number, around: Point, content: Markup) =>
  element('g', { transform: coordinates`rotate(${degrees} ${around})` }, content);
const frameAt = (x: number, y: number, { width, height }: TextBlock): Frame => ({
  x,
  y,
  w: width,
  h: height,
});

/** The names left of the plot. They are measured first, since the plot gets the room that they leave. */
export function namesLeftOfPlot(marks: readonly Mark[], title: string, label: Labeller) {
  const names = marks.map(({ share, name }) => ({
    share,
    text: label(name, { size: MINOR_SIZE, maxWidth: WIDEST_ASIDE }),
  }));
  const heading = label(title, { size: MINOR_SIZE, maxWidth: 220 });
  const namesWidth = GAP + Math.max(0, ...names.map(({ text }) => text.width));
  return {
    width: namesWidth + (title ? heading.height + GAP : 0),
    /** Shares count from the top. */
    draw(height: number): Drawing {
      const centre = frameAt(-namesWidth - GAP - heading.height / 2, height / 2, heading);
      const placed = names.map(({ share, text }) => ({
        text,
        frame: frameAt(-GAP - text.width / 2, share * height, text),
      }));
      return {
        content: [
          placed.map(({ text, frame }) => writeLabel(text, frame, minor)),
          turned(-90, centre, writeLabel(heading, centre, minor)),
        ],
        bounds: boxAround(placed.map(({ frame }) => boxOf(frame))),
      };
    },
  };
}

/** Draws the names below the plot, aslant where they would break words. */
export function drawNamesBelow(
  marks: readonly Mark[],
  title: string,
  width: number,
  top: number,
  label: Labeller,
): Drawing {
  const room = width / Math.max(1, marks.length) - 6;
  const isSlanted = marks.some(({ name }) => widestWordIn(label, name, { size: MINOR_SIZE }) > room);
  const names = marks.map(({ share, name }) => {
    const text = label(name, { size: MINOR_SIZE, maxWidth: isSlanted ? LONGEST_SLANTED : room });
    const x = share * width;
    if (!isSlanted) {
      const frame = frameAt(x, top + GAP + text.height / 2, text);
      return { content: writeLabel(text, frame, minor), box: boxOf(frame) };
    }
    const end = { x: x + 3, y: top + GAP + text.lineHeight / 2 };
    const reach = -Math.sin((SLANT * Math.PI) / 180);
    return {
      content: turned(SLANT, end, writeLabel(text, end, minor, 'end')),
      box: boxAt(end.x - text.width * 0.8, top, text.width * 0.8, GAP + text.height + text.width * reach),
    };
  });
  const bounds = boxAround([boxAt(0, top, width, 0), ...names.map(({ box }) => box)]);
  const heading = label(title, { size: MINOR_SIZE, maxWidth: width });
  const centre = frameAt(width / 2, bounds.bottom + GAP + heading.height / 2, heading);
  return {
    content: [names.map(({ content }) => content), writeLabel(heading, centre, minor)],
    bounds: title ? boxAround([bounds, boxOf(centre)]) : bounds,
  };
}
