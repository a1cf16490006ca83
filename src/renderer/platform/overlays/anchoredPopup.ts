import {
  autoUpdate,
  computePosition,
  flip,
  hide,
  type Middleware,
  offset,
  type Placement,
  shift,
  type Strategy,
} from '@floating-ui/dom';
import { captureError } from '../errorReports.ts';
import { type Anchor, contextOf, placeAt, viewportMarginPx } from './anchor.ts';

export interface AnchoredPopupOptions {
  side: Placement;
  /** Gap between anchor and popup. */
  gapPx: number;
  strategy: Strategy;
  /** What covers the top and the bottom of the scrolling area. */
  obscuredTopPx?: number;
  obscuredBottomPx?: number;
  /** The anchor counts as visible inside this element's box, less what is covered. */
  obscuredWithin?: Element | Element[];
  /** Moves the anchor by styles instead of scrolling. */
  movesWithin?: Element;
  /** Called after every placement. */
  onVisibilityChange?: (isVisible: boolean) => void;
}

/** Keeps a popup beside its anchor, and hides it while the anchor is out of sight. */
export function positionAnchoredPopup(
  popup: HTMLElement,
  anchor: Anchor,
  options: AnchoredPopupOptions,
): () => void {
  const { strategy, side, movesWithin, onVisibilityChange } = options;
  const middleware = stepsOf(options);
  popup.style.position = strategy;
  let placements = 0;
  let isStopped = false;

  const place = async () => {
    const placement = ++placements;
    try {
      const { x, y, middlewareData } = await computePosition(anchor, popup, {
        strategy,
        placement: side,
        middleware,
      });
      if (isStopped || placement !== placements) return;
      const isVisible =
        !middlewareData.hide?.referenceHidden && !middlewareData[underChrome]?.referenceHidden;
      placeAt(popup, { x, y });
      popup.style.visibility = isVisible ? '' : 'hidden';
      onVisibilityChange?.(isVisible);
    } catch (error) {
      captureError(error, { area: 'anchored-popup' });
    }
  };

  const update = () => void place();
  const stops = [autoUpdate(anchor, popup, update)];
  if (movesWithin) stops.push(watchMoves(movesWithin, popup, anchor, update));
  return () => {
    isStopped = true;
    for (const stop of stops) stop();
  };
}

const underChrome = 'hideUnderChrome';

function stepsOf({
  gapPx,
  obscuredTopPx = 0,
  obscuredBottomPx = 0,
  obscuredWithin,
}: AnchoredPopupOptions): Middleware[] {
  const padding = {
    top: viewportMarginPx + obscuredTopPx,
    bottom: viewportMarginPx + obscuredBottomPx,
    left: viewportMarginPx,
    right: viewportMarginPx,
  };
  // The popup takes the side on which it neither leaves the scrolling area nor covers what lies beside that area.
  const steps = [
    offset(gapPx),
    flip({ boundary: obscuredWithin ?? [], padding }),
    shift({ boundary: [], padding }),
    hide(),
  ];
  if (obscuredWithin) {
    const covered = { top: obscuredTopPx, bottom: obscuredBottomPx };
    steps.push({ ...hide({ boundary: obscuredWithin, padding: covered }), name: underChrome });
  }
  return steps;
}

function watchMoves(within: Element, popup: Element, anchor: Anchor, update: () => void): () => void {
  const styles = new MutationObserver((changes) => {
    if (changes.some(({ target }) => !popup.contains(target))) update();
  });
  styles.observe(within, { subtree: true, attributeFilter: ['style'] });

  // When something else in the anchor's row grows or shrinks, the anchor moves without a change of styles.
  const row = rowOf(anchor, within);
  const sizes = row ? new ResizeObserver(update) : null;
  if (row) sizes?.observe(row);
  return () => {
    styles.disconnect();
    sizes?.disconnect();
  };
}

/** The child of `within` that holds the anchor. */
function rowOf(anchor: Anchor, within: Element): Element | null {
  let element = contextOf(anchor) ?? null;
  while (element && element.parentElement !== within) element = element.parentElement;
  return element;
}
