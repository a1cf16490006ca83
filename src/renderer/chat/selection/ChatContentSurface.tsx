import { createContext, useMemo } from 'react';
import { MediaSurface } from '../../media/MediaSurface.tsx';
import { RichTextTrustScope } from '../markdown/markdownContext.tsx';
import { InlineMarkdownView } from '../markdown/MarkdownProseView.tsx';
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

const renderCaption = (caption: string) => (
  <RichTextTrustScope isTrusted={false}>
    <InlineMarkdownView content={caption} />
  </RichTextTrustScope>
);

export function ChatContentSurface({
  readsRoomAttachments,
  isCompactCloudAgentCards,
  onAddSelectionToPrompt,
  ...surface
}: ChatContentSurfaceProps) {
  const content = useMemo(() => ({ isCompactCloudAgentCards }), [isCompactCloudAgentCards]);
  return (
    <ChatContentContext value={content}>
      <MediaSurface inRoom={readsRoomAttachments} renderCaption={renderCaption}>
        <SelectionSurface {...surface} onAddToPrompt={onAddSelectionToPrompt} />
      </MediaSurface>
    </ChatContentContext>
  );
}
