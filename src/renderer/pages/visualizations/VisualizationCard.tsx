import { useMemo, useRef, useState } from 'react';
import type { Visualization } from '../../../card-formats/visualization.ts';
import { CardFrame, CardHeader } from '../../chat/cards/kit/CardFrame.tsx';
import { useCardStage } from '../../chat/stage/useCardStage.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { usePageFrameBudget } from '../frames/usePageFrameBudget.ts';
import { frameHeightOf, postVisualizationBounds } from './bounds.ts';
import { LibraryVisualViewer } from './LibraryVisualViewer.tsx';
import { text } from './messages.ts';
import { useVisualization, type VisualizationShown } from './useVisualization.ts';
import { VisualizationFallback } from './VisualizationFallback.tsx';
import { moveFrame, VisualizationFrameHost } from './VisualizationFrameHost.tsx';
import './visualization.css';

const FAILURES = {
  unavailable: text.unavailable,
  ended: text.ended,
  'start-timeout': text.tookTooLong,
  'script-error': text.failed,
} as const satisfies Record<Extract<VisualizationShown, { kind: 'failed' }>['reason'], unknown>;

export interface VisualizationCardProps {
  entryId: string;
  visualization: Visualization;
}

/** A chart or scene in the chat. The large view takes over the frame that runs here, and gives it back. */
export function VisualizationCard({ entryId, visualization }: VisualizationCardProps) {
  const say = useTranslate();
  const home = useRef<HTMLDivElement>(null);
  const stage = useCardStage<HTMLIFrameElement>();
  const [isLive, setIsLive] = useState(false);
  const { title, summary, fragment } = visualization;
  const { open, shown, isEngaged, contentHeightPx, retry } = useVisualization(entryId, visualization, isLive);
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
        moveFrame(frame, element);
        const fit = () => {
          const mostHeightPx = element.clientHeight;
          postVisualizationBounds(frame, { contentHeightPx: mostHeightPx, mostHeightPx });
        };
        const resized = new ResizeObserver(fit);
        resized.observe(element);
        return () => {
          resized.disconnect();
          if (!home.current?.isConnected) return;
          moveFrame(frame, home.current);
        };
      },
    }),
    [attachDocument],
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
              onClick={(event) => stage.open(open.frame, event.currentTarget)}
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
          <VisualizationFallback
            text={say(FAILURES[shown.reason])}
            detail={shown.reason === 'script-error' ? shown.detail : undefined}
            onRetry={retry}
          />
        ) : (
          open && <VisualizationFrameHost frame={open.frame} attach={place.inCard} />
        )}
      </div>
      {stage.portal((frame, close) => (
        <LibraryVisualViewer
          title={title}
          summary={summary}
          frame={open?.frame === frame ? frame : null}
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
