import { CardStage } from '../../chat/stage/CardStage.tsx';
import type { useVisualization } from './useVisualization.ts';
import { VisualizationFailure } from './VisualizationFailure.tsx';
import { VisualizationFrameHost, type VisualizationFrameHostProps } from './VisualizationFrameHost.tsx';
import './visualization.css';

export interface LibraryVisualViewerProps extends Pick<VisualizationFrameHostProps, 'attach'> {
  title: string;
  summary: string;
  /** Its frame may give way to a new one meanwhile. */
  drawing: Pick<ReturnType<typeof useVisualization>, 'open' | 'shown' | 'retry'>;
  onClose(): void;
}

/** The large view of a visualization. */
export function LibraryVisualViewer({ title, summary, drawing, attach, onClose }: LibraryVisualViewerProps) {
  const { open, shown, retry } = drawing;
  return (
    <CardStage title={title} subtitle={summary} onClose={onClose}>
      {shown.kind === 'failed' ? (
        <VisualizationFailure failed={shown} onRetry={retry} />
      ) : (
        open && <VisualizationFrameHost frame={open.frame} attach={attach} />
      )}
    </CardStage>
  );
}
