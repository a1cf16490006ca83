import type { Box } from './geometry.ts';
import type { DiagramSource } from './source/syntaxError.ts';
import type { Content } from './svgWriter.ts';
import type { Labeller } from './text/labels.ts';

export interface Drawing {
  content: Content;
  bounds: Box;
  title?: string | undefined;
}

/** Reads and draws one kind of diagram. Throws `TrelkSyntaxError`. */
export type DrawDiagram = (source: DiagramSource, label: Labeller) => Drawing;

/** For the kinds whose width is free: what fits a message's column unscaled. */
export const CHART_WIDTH = 580;
