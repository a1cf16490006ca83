import type { DIAGRAM_FALLBACKS, DIAGRAM_TYPES } from '../../../contracts/host/reportValues.ts';

export type DiagramType = (typeof DIAGRAM_TYPES)[number];

export interface DiagramRequest {
  code: string;
  fontFamily: string;
  /** Absent when the worker already has it. */
  font?: DiagramFont;
}

/** A font for the two places that don't see the page's: a worker, and an SVG loaded as an image. */
export interface DiagramFont {
  family: string;
  /** As `@font-face` has it. */
  source: string;
  weight: string;
}

export interface DiagramSize {
  width: number;
  height: number;
}

export type DiagramResult =
  | { kind: 'rendered'; svg: string; size: DiagramSize; diagramType: DiagramType }
  | { kind: 'fallback'; reason: (typeof DIAGRAM_FALLBACKS)[number]; diagramType: DiagramType };

/** A mistake in the source is a result. Only a fault of the engine rejects. */
export interface Trelk {
  render(request: DiagramRequest): Promise<DiagramResult>;
}
