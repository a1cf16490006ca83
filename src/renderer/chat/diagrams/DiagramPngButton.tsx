import { useRef } from 'react';
import { useClient } from '../../client/useClient.tsx';
import { IconButton, type IconButtonProps } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { captureError } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { announce } from '../../platform/overlays/announcements.ts';
import { useTimedFlag } from '../../platform/timing/useTimedFlag.ts';
import type { DiagramSize } from './diagramResult.ts';
import { text } from './messages.ts';
import { renderDiagramPng } from './drawPng.ts';

export interface DiagramPngButtonProps extends Pick<IconButtonProps, 'rootStyle' | 'size'> {
  svg: string;
  diagramSize: DiagramSize;
}

const OUTCOME_SHOWN_MS = 3_000;

export function DiagramPngButton({ svg, diagramSize, ...look }: DiagramPngButtonProps) {
  const say = useTranslate();
  const { desktop } = useClient();
  const [hasFailed, setHasFailed] = useTimedFlag(OUTCOME_SHOWN_MS);
  const [isSaved, setIsSaved] = useTimedFlag(OUTCOME_SHOWN_MS);
  const isExporting = useRef(false);

  async function download(button: HTMLElement): Promise<void> {
    if (isExporting.current) return;
    isExporting.current = true;
    let hasWorked = false;
    try {
      await desktop.saveDiagramPng({ bytes: await renderDiagramPng(svg, diagramSize, button) });
      hasWorked = true;
    } catch (error) {
      captureError(error, { area: 'mermaid-diagram', level: 'warning' });
    }
    isExporting.current = false;
    setIsSaved(hasWorked);
    setHasFailed(!hasWorked);
    announce(say(hasWorked ? text.saved : text.notExported));
  }

  const label = say(hasFailed ? text.notExported : isSaved ? text.saved : text.download);
  return (
    <>
      {(hasFailed || isSaved) && (
        <span className="tamb-mermaid-viewer__outcome" aria-hidden>
          {label}
        </span>
      )}
      <IconButton
        {...look}
        variant="ghost"
        icon={hasFailed ? 'warning' : isSaved ? 'check' : 'arrow-bracket-to-down'}
        aria-label={label}
        onClick={(event) => download(event.currentTarget)}
      />
    </>
  );
}
