import { useMemo, useRef, useState } from 'react';
import type { Visualization } from '../../../card-formats/visualization.ts';
import { CardFrame, CardHeader } from '../../chat/cards/kit/CardFrame.tsx';
import { useCardStage } from '../../chat/stage/useCardStage.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { usePageFrameBudget } from '../frames/usePageFrameBudget.ts';
import { frameHeightOf, postVisualizationBounds } from './bounds.ts';
import { fillWithFrame } from './fillWithFrame.ts';
import { LibraryVisualViewer } from './LibraryVisualViewer.tsx';
import { text } from './messages.ts';
import { useVisualization } from './useVisualization.ts';
import { VisualizationFailure } from './VisualizationFailure.tsx';
import { moveFrame, VisualizationFrameHost } from './VisualizationFrameHost.tsx';
import './visualization.css';

export interface VisualizationCardProps {
  entryId: string;
  visualization: Visualization;
}

/** A chart or scene in the chat. The large view takes over the frame that runs here, and gives it back. */
export function VisualizationCard({ entryId, visualization }: VisualizationCardProps) {
  const say = useTranslate();
  const home = useRef<HTMLDivElement>(null);
  const stage = useCardStage<null>();
  const [isLive, setIsLive] = useState(false);
  const { title, summary, fragment } = visualization;
  const drawing = useVisualization(entryId, visualization, isLive);
  const { open, shown, isEngaged, contentHeightPx, noteEnlarged, retry } = drawing;
  const { attach, attachDocument } = usePageFrameBudget(entryId, {
    contexts: fragment.runtimes.includes('three') ? 1 : 0,
    pinned: isEngaged,
    onPhase: (phase) => setIsLive(phase === 'live'),
  });

  const sizing = { contentHeightPx };
  const place = useMemo(
    () => ({
      inCard(element: HTMLDivElement, frame: HTMLIFrameElement) {
        home.current = element;
        moveFrame(frame, element);
        attachDocument(frame);
        return () => attachDocument(null);
      },
      inStage(element: HTMLDivElement, frame: HTMLIFrameElement) {
        noteEnlarged(true);
        const stop = fillWithFrame(element, frame);
        return () => {
          stop();
          noteEnlarged(false);
          if (!home.current?.isConnected) return;
          moveFrame(frame, home.current);
        };
      },
    }),
    [attachDocument, noteEnlarged],
  );

  const height = shown.kind === 'failed' ? undefined : frameHeightOf(sizing);
  return (
    <CardFrame label={title} className="tamb-visualization">
      <CardHeader
        title={title}
        subtitle={summary}
        trailing={
          shown.kind === 'shown' &&
          open && (
            <IconButton
              variant="ghost"
              size="sm"
              icon="arrows-expand-simple"
              aria-label={say(text.enlarge)}
              onClick={(event) => stage.open(null, event.currentTarget)}
            />
          )
        }
      />
      <div
        ref={attach}
        className="tamb-visualization__place"
        data-shown={shown.kind}
        aria-busy={shown.kind === 'loading' || undefined}
        style={{ height }}
      >
        {shown.kind === 'failed' ? (
          <VisualizationFailure failed={shown} onRetry={retry} />
        ) : (
          open && <VisualizationFrameHost frame={open.frame} attach={place.inCard} />
        )}
      </div>
      {stage.portal((_, close) => (
        <LibraryVisualViewer
          {...{ title, summary, drawing }}
          attach={place.inStage}
          onClose={() => {
            close();
            if (open) postVisualizationBounds(open.frame, sizing);
          }}
        />
      ))}
    </CardFrame>
  );
}
