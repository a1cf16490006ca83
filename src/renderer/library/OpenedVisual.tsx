import { useCallback } from 'react';
import { postVisualizationBounds } from '../pages/visualizations/bounds.ts';
import { LibraryVisualViewer } from '../pages/visualizations/LibraryVisualViewer.tsx';
import { useVisualization } from '../pages/visualizations/useVisualization.ts';
import { moveFrame } from '../pages/visualizations/VisualizationFrameHost.tsx';
import type { LibraryVisual } from './media/collectMedia.ts';

/** A chart in the large view, in a frame of its own: the one in the chat may be far away. */
export function OpenedVisual({ visual, onClose }: { visual: LibraryVisual; onClose(): void }) {
  const { entryId, visualization } = visual;
  const { open } = useVisualization(entryId, visualization, true);
  const attach = useCallback((element: HTMLDivElement, frame: HTMLIFrameElement) => {
    moveFrame(frame, element);
    const fit = () => {
      const mostHeightPx = element.clientHeight;
      postVisualizationBounds(frame, { contentHeightPx: mostHeightPx, mostHeightPx });
    };
    const resized = new ResizeObserver(fit);
    resized.observe(element);
    return () => resized.disconnect();
  }, []);
  return (
    <LibraryVisualViewer
      title={visualization.title}
      summary={visualization.summary}
      frame={open?.frame ?? null}
      attach={attach}
      onClose={onClose}
    />
  );
}
