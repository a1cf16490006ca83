import { autoUpdate, computePosition, flip, offset, type OffsetOptions, shift, size } from '@floating-ui/dom';
import { clamp } from '../../../foundation/clamp.ts';
import { captureError } from '../errorReports.ts';
import { placeAt, viewportMarginPx } from './anchor.ts';
import { findOverlayLayer } from './overlayLayer.tsx';

export interface FloatingListOptions {
  /** The most height that the list may take. */
  maxHeightPx: number;
  /** The distance from the rectangle. */
  offset?: OffsetOptions;
}

/** Holds the height that the list has room for. The list's own styles take it as their greatest height. */
export const listHeightProperty = '--tamb-floating-list-max-height';

/** Keeps a list under a rectangle, or above it where there is more room. */
export function positionRectAnchoredList(
  container: HTMLElement,
  { maxHeightPx, offset: distance = 4 }: FloatingListOptions,
): { reposition(rect: DOMRectReadOnly): void; destroy(): void } {
  const insideWindow = { boundary: [], padding: viewportMarginPx };
  const middleware = [
    offset(distance),
    flip(insideWindow),
    shift(insideWindow),
    size({
      ...insideWindow,
      apply({ availableHeight }) {
        const heightPx = clamp(Math.floor(availableHeight), 0, maxHeightPx);
        container.style.setProperty(listHeightProperty, `${heightPx}px`);
      },
    }),
  ];
  let anchorRect: DOMRectReadOnly | null = null;
  const anchor = { getBoundingClientRect: () => anchorRect ?? new DOMRect() };
  let placements = 0;

  const place = async () => {
    if (!anchorRect) return;
    const placement = ++placements;
    try {
      const position = await computePosition(anchor, container, {
        strategy: 'fixed',
        placement: 'bottom-start',
        middleware,
      });
      if (placement === placements) placeAt(container, position);
    } catch (error) {
      captureError(error, { area: 'floating-list' });
    }
  };

  const stop = autoUpdate(anchor, container, () => void place());
  return {
    reposition(rect) {
      anchorRect = rect;
      void place();
    },
    destroy() {
      stop();
      placements++;
    },
  };
}

export interface FloatingLayer {
  /** Moves the list to the rectangle that the function gives, if it gives one. */
  reposition(rectOf: () => DOMRectReadOnly | null | undefined): void;
  setVisible(isVisible: boolean): void;
  destroy(): void;
}

/** Over the page, under whatever opens above it. */
const floatingZIndex = 50;

/** Puts a list into the overlay layer, for editors that draw their menus themselves. */
export function createFloatingLayer(element: HTMLElement, options: FloatingListOptions): FloatingLayer {
  const layer = findOverlayLayer();
  const container = document.createElement('div');
  container.style.cssText = `position: fixed; top: 0; left: 0; z-index: ${floatingZIndex}`;
  container.append(element);
  layer.append(container);
  const allowFullHeight = () => container.style.setProperty(listHeightProperty, `${options.maxHeightPx}px`);
  allowFullHeight();
  const list = positionRectAnchoredList(container, options);
  let isVisible: boolean | null = null;

  return {
    reposition(rectOf) {
      const rect = rectOf();
      if (rect) list.reposition(rect);
    },
    setVisible(next) {
      if (next && isVisible === false) allowFullHeight();
      if (next && !isVisible) container.style.zIndex = String(zIndexAboveFocus(layer));
      container.style.display = next ? 'block' : 'none';
      isVisible = next;
    },
    destroy() {
      list.destroy();
      container.remove();
    },
  };
}

/** One above the surface that has the focus, and so below the next one. */
function zIndexAboveFocus(layer: HTMLElement): number {
  let surfaceZIndex = floatingZIndex - 1;
  for (let element = document.activeElement; element && element !== layer; element = element.parentElement) {
    const zIndex = Number.parseInt(getComputedStyle(element).zIndex, 10);
    if (layer.contains(element) && zIndex > surfaceZIndex) surfaceZIndex = zIndex;
  }
  return surfaceZIndex + 1;
}
