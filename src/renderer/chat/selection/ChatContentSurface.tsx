import { createContext, useMemo } from 'react';
import { type GateState, useFeatureGateState } from '../../client/experiments/featureGates.ts';
import type { CanvasSelection } from '../../client/rich-text/promptDocument.ts';
import { MediaSurface } from '../../media/MediaSurface.tsx';
import { SelectionSurface, type SelectionSurfaceProps } from './SelectionSurface.tsx';

/** What cards need to know of the surface that shows them. */
export interface ChatContent {
  isCompactCloudAgentCards: boolean;
  documentsGate: GateState;
  /** Every row may follow this: keep it stable. */
  onCanvasAnnotated?: ((selections: readonly CanvasSelection[]) => void) | undefined;
}

// LATER(documents): read by their cards.
export const ChatContentContext = createContext<ChatContent | null>(null);

export interface ChatContentSurfaceProps
  extends Omit<ChatContent, 'documentsGate'>,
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
  const documentsGate = useFeatureGateState('orvo_bot_documents_ui');
  const content = useMemo(
    () => ({ isCompactCloudAgentCards, documentsGate, onCanvasAnnotated }),
    [isCompactCloudAgentCards, documentsGate, onCanvasAnnotated],
  );
  return (
    <ChatContentContext value={content}>
      <MediaSurface inRoom={readsRoomAttachments}>
        <SelectionSurface {...surface} onAddToPrompt={onAddSelectionToPrompt} />
      </MediaSurface>
    </ChatContentContext>
  );
}
