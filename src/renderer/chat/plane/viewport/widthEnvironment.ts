import { type Clock, type Handle, realClock } from '../../../../foundation/clock.ts';
import { clamp } from '../../../../foundation/clamp.ts';
import { createListeners, type Stop } from '../../../../foundation/ports/listeners.ts';
import { createDebouncePolicy } from '../../../../foundation/timing/debounce.ts';
import { createStepPolicy } from '../../../../foundation/page/step.ts';

export interface WidthEnvironment {
  contentWidthPx: number;
  /** From the column's beginning to the end of the plane: the room of wide tables. */
  tableRowWidthPx: number;
  /** The page's zoom is part of it. */
  devicePixelRatio: number;
}

export interface ColumnMeasures {
  horizontalPaddingPx: number;
  maxContentWidthPx?: number;
}

export interface PlaneWidthEnvironment {
  arm: () => Stop;
  subscribe: (fn: () => void) => Stop;
  read: () => WidthEnvironment;
}

const SETTLE_MS = 120;

export const readContentWidthPx = (
  element: HTMLElement,
  { horizontalPaddingPx, maxContentWidthPx = Infinity }: ColumnMeasures,
): number => clamp(element.clientWidth - 2 * horizontalPaddingPx, 0, maxContentWidthPx);

function readWidths(element: HTMLElement, measures: ColumnMeasures) {
  const contentWidthPx = readContentWidthPx(element, measures);
  const planeWidthPx = readContentWidthPx(element, { ...measures, maxContentWidthPx: Infinity });
  return { contentWidthPx, tableRowWidthPx: (planeWidthPx + contentWidthPx) / 2 };
}

/** Publishes a width only once it has come to rest, since every row is estimated anew for it. */
export function createPlaneWidthEnvironment(
  element: HTMLElement | null,
  measures: ColumnMeasures,
  clock: Clock = realClock,
): PlaneWidthEnvironment {
  const listeners = createListeners();
  let current: WidthEnvironment = {
    ...(element ? readWidths(element, measures) : { contentWidthPx: 0, tableRowWidthPx: 0 }),
    devicePixelRatio,
  };
  function publish(change: Partial<WidthEnvironment>) {
    current = { ...current, ...change };
    listeners.tell();
  }
  function checkRatio() {
    if (devicePixelRatio !== current.devicePixelRatio) publish({ devicePixelRatio });
  }

  function arm(viewport: HTMLElement): Stop {
    let isResizePending = false;
    let hasWindowResized = false;
    let publishing: Handle | undefined;
    const publishPolicy = createStepPolicy({ name: 'tamb-plane-environment-width-publish', clock });
    const settlePolicy = createDebouncePolicy({
      name: 'tamb-plane-environment-width-settle',
      delayMs: SETTLE_MS,
      clock,
    });

    function publishStep() {
      // The window's event comes before the observer's, which is about to restart the wait.
      if (hasWindowResized) {
        hasWindowResized = false;
        return 'continue';
      }
      isResizePending = false;
      const widths = readWidths(viewport, measures);
      const isChanged =
        widths.contentWidthPx !== current.contentWidthPx ||
        widths.tableRowWidthPx !== current.tableRowWidthPx;
      if (widths.contentWidthPx > 0 && isChanged) publish(widths);
      return 'done';
    }
    const settle = settlePolicy.wrap(() => (publishing = publishPolicy.arm(publishStep)));
    function restart() {
      isResizePending = true;
      publishing?.dispose();
      settle();
    }

    checkRatio();
    const observer = new ResizeObserver(restart);
    observer.observe(viewport);
    const listening = new AbortController();
    const options = { passive: true, signal: listening.signal };
    viewport.addEventListener('scroll', () => isResizePending && restart(), options);
    window.addEventListener(
      'resize',
      () => {
        hasWindowResized = true;
        checkRatio();
      },
      options,
    );
    return () => {
      observer.disconnect();
      settle.dispose();
      publishing?.dispose();
      listening.abort();
    };
  }

  return { arm: () => (element ? arm(element) : () => {}), subscribe: listeners.add, read: () => current };
}
