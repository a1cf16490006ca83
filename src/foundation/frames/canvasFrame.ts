import type { VisualizationRuntime } from './visualizationFrame.ts';

/** What a canvas and the page around it say to each other, and how much of it. */

export const canvasFrameMessage = (name: string): string => `tamb-canvas-frame-${name}`;
export const DESIGN_RECTS_MESSAGE = 'mivren-canvas-design-rects';
export const HOST_SHORTCUT_MESSAGE = 'mivren-canvas-frame-host-shortcut';

/** From the page. */
export const canvasPageMessage = (name: string): string => `tamb-canvas-page-${name}`;

/** How many comments one canvas can hold, and so how many places its frame follows. */
export const MOST_ANNOTATIONS = 64;
export const MOST_STACK_ENTRIES = 12;
export const MOST_PICKED_CHARACTERS = 200;

/** The exact build of a library that a canvas draws with. */
export interface RuntimePin {
  name: string;
  sha256: string;
}

/** In the frame's own pixels. */
export interface FrameRect {
  x: number;
  y: number;
  width: number;
  height: number;
}
export interface FramePoint {
  x: number;
  y: number;
}

/** What the user has picked in a canvas, to comment on it. */
export interface DesignSelection {
  /** The picked element and those around it, innermost first. */
  stack: { label: string }[];
  tag: string;
  text: string;
  rect: FrameRect;
  kind?: 'element' | 'text';
  point?: FramePoint;
  /** Where the text begins within all text of the canvas. */
  textOffset?: number;
  /** The way to the element: its place among its siblings, at each step down from the body. */
  path?: number[];
}

/** A place that the frame follows, and tells of as it moves. */
export interface FollowedPlace {
  id: string;
  path?: number[] | undefined;
  text?: { offset: number; length: number } | undefined;
}

/** How big a file of a canvas is, and a first glimpse of it. */
export interface CanvasAssetFacts {
  width?: number;
  height?: number;
  placeholder?: string;
  version?: string;
}

export interface CanvasRuntimeOptions {
  theme: 'light' | 'dark';
  layout: 'card' | 'stage';
  widgetId: string | null;
  runtimes: readonly VisualizationRuntime[];
  /** JSON. */
  data: string;
  assets: Readonly<Record<string, CanvasAssetFacts>>;
  mayRunRoutines: boolean;
  mayRunConnectorTools: boolean;
}
