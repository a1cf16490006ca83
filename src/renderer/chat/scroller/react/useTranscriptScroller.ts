import { type RefCallback, useCallback, useLayoutEffect, useState, useSyncExternalStore } from 'react';
import type { VirtualRowModel } from '../layout/types.ts';
import type { ScrollerOptions } from '../options.ts';
import type { ScrollerHost } from '../scrollerHost.ts';
import { TranscriptScroller } from '../transcriptScroller.ts';
import { createBrowserEnvironment } from './browserEnvironment.ts';
import './scroller.css';

export interface MountedScroller {
  scroller: ScrollerHost;
  /** For the rows' parent, which is the scroll element's only child. */
  spacerRef: RefCallback<HTMLElement>;
}

/** One engine for the life of the component: key the component by its conversation. */
export function useTranscriptScroller(options: ScrollerOptions): MountedScroller {
  const [scroller] = useState(() => new TranscriptScroller(createBrowserEnvironment(), options));

  useLayoutEffect(() => {
    scroller.mount();
    return () => scroller.unmount();
  }, [scroller]);
  useLayoutEffect(() => scroller.update(options), [scroller, options]);

  const spacerRef = useCallback<RefCallback<HTMLElement>>(
    (spacer) => {
      if (!spacer) return undefined;
      const resize = () => spacer.style.setProperty('height', `${scroller.snapshot.totalSizePx}px`);
      resize();
      return scroller.subscribeEveryPublish(resize);
    },
    [scroller],
  );
  return { scroller, spacerRef };
}

/**
 * Those of the host's `models` that are to be rendered, each with `scroller.rowRefs(rowId)`. The engine places them. A
 * change is drawn with the render that brings it: from the engine's own models, it would take a second one.
 */
export function useWindowRows(
  scroller: ScrollerHost,
  models: readonly VirtualRowModel[],
): readonly VirtualRowModel[] {
  // Joined to one text, which stays equal while the same rows are mounted.
  useSyncExternalStore(scroller.subscribe, () =>
    scroller.snapshot.rows.map(({ rowId, index }) => `${index} ${rowId}`).join('\0'),
  );
  // Rows that have just moved are at another index until the engine has been told.
  return scroller.snapshot.rows.map(({ rowId, index, model }) =>
    models[index]?.rowId === rowId ? models[index] : model,
  );
}
