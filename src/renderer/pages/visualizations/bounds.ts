import { clamp } from '../../../foundation/clamp.ts';
import {
  BOUNDS_MESSAGE,
  CONTENT_INSET_PX,
  MOST_BOUNDS_PX,
  type VisualizationBounds,
} from '../../../foundation/frames/visualizationFrame.ts';

/** Used until a visualization has told its height. */
export const USUAL_HEIGHT_PX = 320;

/** What a card gives the content at most. Beyond it the frame scrolls. */
const MOST_CARD_PX = 600;

export interface VisualizationSizing {
  contentHeightPx: number;
  mostHeightPx?: number;
}

export const visualizationBoundsOf = ({
  contentHeightPx,
  mostHeightPx = MOST_CARD_PX,
}: VisualizationSizing): VisualizationBounds => {
  const maxHeight = clamp(mostHeightPx, 0, MOST_BOUNDS_PX);
  return { height: clamp(contentHeightPx, 0, maxHeight), maxHeight };
};

/** The height of a frame around content of this size. */
export const frameHeightOf = (sizing: VisualizationSizing): number =>
  visualizationBoundsOf(sizing).height + 2 * CONTENT_INSET_PX;

const visualizationBoundsMessage = (bounds: VisualizationBounds) => ({
  type: BOUNDS_MESSAGE,
  ...bounds,
});

export const postVisualizationBounds = (frame: HTMLIFrameElement, sizing: VisualizationSizing): void =>
  frame.contentWindow?.postMessage(visualizationBoundsMessage(visualizationBoundsOf(sizing)), '*');
