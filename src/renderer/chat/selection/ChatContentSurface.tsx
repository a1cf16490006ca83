import { createContext, useMemo } from 'react';
import { MediaSurface } from '../../media/MediaSurface.tsx';
import { SelectionSurface, type SelectionSurfaceProps } from './SelectionSurface.tsx';

/** What cards need to know of the surface that shows them. */
export interface ChatContent {
  isCompactCloudAgentCards: boolean;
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
  onAddSelectionToPrompt,
  ...surface
}: ChatContentSurfaceProps) {
  const content = useMemo(() => ({ isCompactCloudAgentCards }), [isCompactCloudAgentCards]);
  return (
    <ChatContentContext value={content}>
      <MediaSurface inRoom={readsRoomAttachments}>
        <SelectionSurface {...surface} onAddToPrompt={onAddSelectionToPrompt} />
      </MediaSurface>
    </ChatContentContext>
  );
}
