import { watchPixelRatio } from '../../platform/behaviours/pixelRatio.ts';
import type { LineMetrics, RowMeasurement } from './rowHeights.ts';

/** Marks a row's element with the row's id. */
export const ROW_ATTRIBUTE = 'data-json-row';
/** How many characters the probe's text has. */
export const PROBE_CHARACTERS = 20;

const unitsOf = (element: Element) => Math.round(element.getBoundingClientRect().height * devicePixelRatio);

const heightsOf = (elements: Iterable<Element>) =>
  new Map([...elements].map((element) => [element.getAttribute(ROW_ATTRIBUTE) ?? '', unitsOf(element)]));

function lineOf(probe: Element): LineMetrics | null {
  const text = probe.firstElementChild;
  if (!text) return null;
  return {
    widthPx: probe.getBoundingClientRect().width,
    lineUnits: unitsOf(probe),
    advancePx: text.getBoundingClientRect().width / PROBE_CHARACTERS,
  };
}

/** Reports the heights of rows as they come and change. */
export function createJsonRowMeasurer(onMeasure: (measurement: RowMeasurement) => void) {
  const rows = new Set<Element>();
  let probe: Element | null = null;
  let staged: Element | null = null;
  let knownRatio = 0;
  let stopWatchingResolution: (() => void) | null = null;

  function report(elements: Iterable<Element>, isForced: boolean) {
    const hasNewRatio = devicePixelRatio !== knownRatio && rows.size > 0;
    if (hasNewRatio) knownRatio = devicePixelRatio;
    const isWhole = hasNewRatio || isForced;
    onMeasure({
      devicePixelRatio,
      layoutUnits: heightsOf(isWhole ? rows : elements),
      isStaged: false,
      line: probe && isWhole ? lineOf(probe) : null,
    });
  }

  const sizes = new ResizeObserver((changes) => {
    const resized = changes.map(({ target }) => target);
    report(
      resized.filter((element) => rows.has(element)),
      resized.some((element) => probe?.contains(element)),
    );
  });

  return {
    attachRow(element: Element | null) {
      if (!element) return undefined;
      rows.add(element);
      stopWatchingResolution ??= watchPixelRatio(() => report([], true));
      sizes.observe(element, { box: 'border-box' });
      if (knownRatio !== devicePixelRatio) report([element], false);
      return () => {
        rows.delete(element);
        sizes.unobserve(element);
        if (rows.size > 0) return;
        stopWatchingResolution?.();
        stopWatchingResolution = null;
      };
    },
    attachProbe(element: Element | null) {
      if (!element) return undefined;
      probe = element;
      const watched = [element, ...element.children];
      for (const part of watched) sizes.observe(part, { box: 'border-box' });
      report([], true);
      return () => {
        if (probe === element) probe = null;
        for (const part of watched) sizes.unobserve(part);
      };
    },
    attachStaged(element: Element | null) {
      staged = element;
    },
    measureStaged() {
      if (!staged) return;
      const elements = staged.querySelectorAll(`[${ROW_ATTRIBUTE}]`);
      staged = null;
      onMeasure({ devicePixelRatio, layoutUnits: heightsOf(elements), isStaged: true, line: null });
    },
  };
}
