/** What a visualization and the page around it say to each other, and how much of it. */

/** Height of its content, and the most that it may take before it has to scroll. */
export interface VisualizationBounds {
  height: number;
  maxHeight: number;
}

const VISUALIZATION_PREFIX = 'tamb-viz';
export const BOUNDS_MESSAGE = 'tamb-viz-page-bounds';
export const POINTER_RELEASE_MESSAGE = 'tamb-viz-page-pointer-release';
export const frameMessage = (name: string): string => `${VISUALIZATION_PREFIX}-frame-${name}`;

export const MOST_BOUNDS_PX = 10_000;
/** Space on each side of the content. */
export const CONTENT_INSET_PX = 20;
export const MOST_STATE_CHARACTERS = 100_000;
export const MOST_MESSAGE_CHARACTERS = 500;
export const MOST_STACK_CHARACTERS = 2000;

export const VISUALIZATION_RUNTIMES = ['d3', 'three'] as const;
export type VisualizationRuntime = (typeof VISUALIZATION_RUNTIMES)[number];

/** The colours of a chart's series, in their order. */
export const SERIES_VARIABLES = [1, 2, 3, 4, 5, 6, 7].map((number) => `--tamb-series-${number}`);
export const GROUND_VARIABLE = '--tamb-bg-chrome';

export interface GlobalOptions {
  themeVariables: Readonly<Record<string, string>>;
  label: { family: string; sizePx: number };
  runtimes: readonly VisualizationRuntime[];
  bounds: VisualizationBounds;
  /** As it was last saved, in JSON; null for the first time. */
  state: string | null;
}
