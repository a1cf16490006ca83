import { type RefCallback, useCallback, useLayoutEffect, useState, useSyncExternalStore } from 'react';
import type { WindowRow } from '../layout/types.ts';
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

/** The rows to render, each with `scroller.rowRefs(rowId)`. The engine places them. */
export const useWindowRows = (scroller: ScrollerHost): readonly WindowRow[] =>
  useSyncExternalStore(scroller.subscribe, () => scroller.snapshot.rows);
