import { type Box, boxOf, type Point } from '../geometry.ts';
import { ink } from '../palette.ts';
import { type Content, rect } from '../svgWriter.ts';
import { type Labeller, MINOR_SIZE } from '../text/labels.ts';
import type { TextBlock } from '../text/runs.ts';
import { writeLabel } from '../text/svgText.ts';

export const measureEdgeLabel = (label: Labeller, text: string | undefined): TextBlock | undefined =>
  text ? label(text, { size: MINOR_SIZE, maxWidth: 150 }) : undefined;

export const plateOf = ({ width, height }: TextBlock, { x, y }: Point): Box =>
  boxOf({ x, y, w: width + 8, h: height + 2 });

/** On a plate in the colour behind it, which interrupts the edge. */
export const drawEdgeLabel = (block: TextBlock, centre: Point, ground: string = ink.ground): Content => [
  rect(plateOf(block, centre), { rx: 4, fill: ground }),
  writeLabel(block, centre, { fill: ink.muted }),
];
