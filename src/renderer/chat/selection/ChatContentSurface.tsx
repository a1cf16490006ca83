import { createContext, useMemo } from 'react';
import type { CanvasSelection } from '../../client/rich-text/promptDocument.ts';
import { MediaSurface } from '../../media/MediaSurface.tsx';
import { SelectionSurface, type SelectionSurfaceProps } from './SelectionSurface.tsx';

/** What cards need to know of the surface that shows them. */
export interface ChatContent {
  isCompactCloudAgentCards: boolean;
  /** Every row may follow this: keep it stable. */
  onCanvasAnnotated?: ((selections: readonly CanvasSelection[]) => void) | undefined;
}

export const ChatContentContext = createContext<ChatContent | null>(null);

export interface ChatContentSurfaceProps
  extends ChatContent,
    Omit<SelectionSurfaceProps, 'onAddToPrompt' | 'sourceLabel'> {
  readsRoomAttachments: boolean;
  onAddSelectionToPrompt: SelectionSurfaceProps['onAddToPrompt'];
}

export function ChatContentSurface({
  readsRoomAttachments,
  isCompactCloudAgentCards,
  onCanvasAnnotated,
  onAddSelectionToPrompt,
  ...surface
}: ChatContentSurfaceProps) {
  const content = useMemo(
    () => ({ isCompactCloudAgentCards, onCanvasAnnotated }),
    [isCompactCloudAgentCards, onCanvasAnnotated],
  );
  return (
    <ChatContentContext value={content}>
      <MediaSurface inRoom={readsRoomAttachments}>
        <SelectionSurface {...surface} onAddToPrompt={onAddSelectionToPrompt} />
      </MediaSurface>
    </ChatContentContext>
  );
}
