import { useCallback } from 'react';
import { fillWithFrame } from '../pages/visualizations/fillWithFrame.ts';
import { LibraryVisualViewer } from '../pages/visualizations/LibraryVisualViewer.tsx';
import { useVisualization } from '../pages/visualizations/useVisualization.ts';
import type { LibraryVisual } from './media/collectMedia.ts';

/** A chart in the large view, in a frame of its own: the one in the chat may be far away. */
export function OpenedVisual({ visual, onClose }: { visual: LibraryVisual; onClose(): void }) {
  const { entryId, visualization } = visual;
  const drawing = useVisualization(entryId, visualization, true);
  const { noteEnlarged } = drawing;
  const attach = useCallback(
    (element: HTMLDivElement, frame: HTMLIFrameElement) => {
      noteEnlarged(true);
      return fillWithFrame(element, frame);
    },
    [noteEnlarged],
  );
  const { title, summary } = visualization;
  return <LibraryVisualViewer {...{ title, summary, drawing, attach, onClose }} />;
}
