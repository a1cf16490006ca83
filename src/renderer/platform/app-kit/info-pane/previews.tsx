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
export function InfoPanePreviewLayer({ children }: { children: ReactNode }) {
  const say = useTranslate();
  return (
    <PreviewHoverGroup placement="top-start" sameAxisOnly>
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
