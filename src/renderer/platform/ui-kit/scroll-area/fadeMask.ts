import type { CSSProperties } from 'react';
import { withoutAbsent } from '../../../../foundation/withoutAbsent.ts';

export interface FadeEdges {
  top?: boolean;
  bottom?: boolean;
  start?: boolean;
  end?: boolean;
}

export interface FadeAxes {
  block?: boolean;
  inline?: boolean;
}

export interface FadeConfig {
  /** How long the fades are, and how much of the content still shows at the very edge, from 0 to 1. */
  block?: { topPx?: number; bottomPx?: number; topStartOpacity?: number; bottomStartOpacity?: number };
  inline?: { startPx?: number; endPx?: number };
}

/** A style that gives a scroll area fades of its own, for its `rootStyle`. */
export function fadeStyle({ block = {}, inline = {} }: FadeConfig): CSSProperties {
  const px = (length: number | undefined) => (length === undefined ? undefined : `${length}px`);
  return withoutAbsent({
    '--scroll-fade-top-size': px(block.topPx),
    '--scroll-fade-bottom-size': px(block.bottomPx),
    '--scroll-fade-top-start-opacity': block.topStartOpacity,
    '--scroll-fade-bottom-start-opacity': block.bottomStartOpacity,
    '--scroll-fade-start-size': px(inline.startPx),
    '--scroll-fade-end-size': px(inline.endPx),
  }) as CSSProperties;
}

/** Content fades out where more of it lies beyond an edge. Without an active edge nothing is masked. */
export function applyFadeMask(element: HTMLElement, edges: FadeEdges, axes: FadeAxes): void {
  const { style } = element;
  for (const name of maskProperties) style.removeProperty(name);
  if (!edges.top && !edges.bottom && !edges.start && !edges.end) return;

  const gradients: string[] = [];
  if (axes.block) {
    gradients.push(
      `linear-gradient(to bottom, rgb(0 0 0 / var(--scroll-fade-top-start-opacity)) 0px, ` +
        `#000 ${edges.top ? 'var(--scroll-fade-top-size)' : '0px'}, ` +
        `#000 calc(100% - ${edges.bottom ? 'var(--scroll-fade-bottom-size)' : '0px'}), ` +
        `rgb(0 0 0 / var(--scroll-fade-bottom-start-opacity)) 100%)`,
    );
  }
  if (axes.inline) {
    gradients.push(
      `linear-gradient(to right, transparent 0px, ` +
        `#000 ${edges.start ? 'var(--scroll-fade-start-size)' : '0px'}, ` +
        `#000 calc(100% - ${edges.end ? 'var(--scroll-fade-end-size)' : '0px'}), transparent 100%)`,
    );
  }
  const image = gradients.join(', ');
  style.setProperty('mask-image', image);
  style.setProperty('-webkit-mask-image', image);
  style.setProperty('mask-size', gradients.map(() => '100% 100%').join(', '));
  style.setProperty('mask-repeat', 'no-repeat');
  if (gradients.length > 1) {
    style.setProperty('mask-composite', 'intersect');
    style.setProperty('-webkit-mask-composite', 'source-in');
  }
}

const maskProperties = [
  'mask-image',
  '-webkit-mask-image',
  'mask-size',
  'mask-repeat',
  'mask-composite',
  '-webkit-mask-composite',
];
