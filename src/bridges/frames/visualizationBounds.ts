import {
  BOUNDS_MESSAGE,
  CONTENT_INSET_PX,
  MOST_BOUNDS_PX,
  type VisualizationBounds,
} from '../../foundation/frames/visualizationFrame.ts';

const isLength = (value: unknown): value is number =>
  typeof value === 'number' && value >= 0 && value <= MOST_BOUNDS_PX;

/** The room that the content has, for scripts and, as variables, for styles. */
export function followBounds({ height, maxHeight }: VisualizationBounds) {
  const root = document.documentElement;
  const widthOf = () => Math.max(0, root.clientWidth - 2 * CONTENT_INSET_PX);
  const publish = () => {
    root.style.setProperty('--tamb-viz-width', `${widthOf()}px`);
    root.style.setProperty('--tamb-viz-height', `${height}px`);
    root.style.setProperty('--tamb-viz-max-height', `${maxHeight}px`);
  };
  publish();
  addEventListener('resize', publish);
  addEventListener(
    'message',
    ({ source, data }: MessageEvent<Partial<Record<string, unknown>> | null>) => {
      if (source !== parent || data?.type !== BOUNDS_MESSAGE) return;
      if (!isLength(data.height) || !isLength(data.maxHeight)) return;
      if (data.height === height && data.maxHeight === maxHeight) return;
      ({ height, maxHeight } = data as unknown as VisualizationBounds);
      dispatchEvent(new Event('resize'));
    },
    true,
  );
  return Object.freeze({
    get height() {
      return height;
    },
    get maxHeight() {
      return maxHeight;
    },
    get width() {
      return widthOf();
    },
  });
}
