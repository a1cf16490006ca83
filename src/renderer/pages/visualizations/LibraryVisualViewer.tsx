import { CardStage } from '../../chat/stage/CardStage.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import { VisualizationFallback } from './VisualizationFallback.tsx';
import { VisualizationFrameHost, type VisualizationFrameHostProps } from './VisualizationFrameHost.tsx';
import './visualization.css';

export interface LibraryVisualViewerProps extends Pick<VisualizationFrameHostProps, 'attach'> {
  title: string;
  summary: string;
  /** Null once it has ended. */
  frame: HTMLIFrameElement | null;
  onClose(): void;
}

/** The large view of a visualization. */
export function LibraryVisualViewer({ title, summary, frame, attach, onClose }: LibraryVisualViewerProps) {
  const say = useTranslate();
  return (
    <CardStage title={title} subtitle={summary} onClose={onClose}>
      {frame ? (
        <VisualizationFrameHost frame={frame} attach={attach} />
      ) : (
        <VisualizationFallback text={say(text.ended)} />
      )}
    </CardStage>
  );
}
