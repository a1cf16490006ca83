import { useMemo, useState } from 'react';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { MOST_DIAGRAM_HEIGHT_PX } from './diagramFence.ts';
import type { DiagramSize } from './diagramResult.ts';
import './diagrams.css';
import type { DiagramViewerProps } from './DiagramViewer.tsx';
import { text } from './messages.ts';

const Viewer = lazyModule(() => import('./DiagramViewer.tsx')).component<DiagramViewerProps>(
  (module) => module.DiagramViewer,
);

/** A diagram in a message, scaled to fit. */
export function DiagramCard({ code, svg, size }: { code: string; svg: string; size: DiagramSize }) {
  const say = useTranslate();
  const [isOpen, setIsOpen] = useState(false);
  const markup = useMemo(() => ({ __html: svg }), [svg]);
  const open = () => setIsOpen(true);
  return (
    <figure className="tamb-mermaid" aria-label={say(text.diagram)} data-find-field={code}>
      <div
        className="tamb-mermaid__drawing"
        style={{ width: size.width * Math.min(1, MOST_DIAGRAM_HEIGHT_PX / size.height) }}
        onClick={open}
        dangerouslySetInnerHTML={markup}
      />
      <IconButton
        className="tamb-mermaid__open"
        variant="ghost"
        size="sm"
        icon="arrows-expand-simple"
        aria-label={say(text.open)}
        aria-haspopup="dialog"
        onClick={open}
      />
      {/* What a selection across the diagram copies. */}
      <pre hidden>{code}</pre>
      {isOpen && <Viewer svg={svg} size={size} onClose={() => setIsOpen(false)} />}
    </figure>
  );
}
