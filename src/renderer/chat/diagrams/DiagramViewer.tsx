import { type CSSProperties, useMemo } from 'react';
import { PanZoomViewer } from '../../platform/app-kit/pan-zoom/PanZoomViewer.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { DiagramPngButton } from './DiagramPngButton.tsx';
import type { DiagramSize } from './diagramResult.ts';
import { text } from './messages.ts';

export interface DiagramViewerProps {
  svg: string;
  size: DiagramSize;
  themeStyle?: CSSProperties;
  onClose(): void;
}

export function DiagramViewer({ svg, size, themeStyle, onClose }: DiagramViewerProps) {
  const say = useTranslate();
  const markup = useMemo(() => ({ __html: svg }), [svg]);
  return (
    <PanZoomViewer
      classPrefix="tamb-mermaid-viewer"
      label={say(text.preview)}
      closeLabel={say(text.closePreview)}
      contentSize={size}
      isSelectable={false}
      themeStyle={themeStyle}
      toolbarExtra={<DiagramPngButton svg={svg} diagramSize={size} size="sm" />}
      onClose={onClose}
    >
      <div style={size} dangerouslySetInnerHTML={markup} />
    </PanZoomViewer>
  );
}
