import type { ReactElement, ReactNode } from 'react';
import { useTranslate } from '../../messages/useTranslate.ts';
import { PreviewHoverGroup } from '../floating/KitHoverCard.tsx';
import { text } from './messages.ts';

export interface InfoPanePreview {
  label: string;
  /** Called when the popup opens. */
  content(): ReactNode;
}

/** The rows inside share one popup, which moves from row to row. */
export function InfoPanePreviewLayer({
  isBesidePane = false,
  children,
}: {
  /** For large previews, which would hide the rows around theirs. */
  isBesidePane?: boolean;
  children: ReactNode;
}) {
  const say = useTranslate();
  const place = isBesidePane
    ? { placement: 'inline-start-start' as const, offset: 16 }
    : { placement: 'top-start' as const, sameAxisOnly: true };
  return (
    <PreviewHoverGroup {...place}>
      {children}
      <PreviewHoverGroup.Popup ariaLabel={say(text.preview)} maxHeight={380} />
    </PreviewHoverGroup>
  );
}

const PreviewBody = ({ preview }: { preview: InfoPanePreview }) => (
  <div role="group" aria-label={preview.label}>
    {preview.content()}
  </div>
);

export const InfoPanePreviewPopup = ({
  preview,
  children,
}: {
  preview: InfoPanePreview;
  children: ReactElement<{ id?: string }>;
}) => (
  <PreviewHoverGroup.Trigger content={<PreviewBody preview={preview} />}>
    {children}
  </PreviewHoverGroup.Trigger>
);
