import { createContext, useMemo } from 'react';
import { type GateState, useFeatureGateState } from '../../client/experiments/featureGates.ts';
import type { CanvasSelection } from '../../client/rich-text/promptDocument.ts';
import { SelectionSurface, type SelectionSurfaceProps } from './SelectionSurface.tsx';

/** What cards and attachments need to know of the surface that shows them. */
export interface ChatContent {
  readsRoomAttachments: boolean;
  isCompactCloudAgentCards: boolean;
  documentsGate: GateState;
  /** Every row may follow this: keep it stable. */
  onCanvasAnnotated?: ((selections: readonly CanvasSelection[]) => void) | undefined;
}

// LATER(attachments): read by attachment views. LATER(cloud-agents), LATER(documents): by their cards.
export const ChatContentContext = createContext<ChatContent | null>(null);

export interface ChatContentSurfaceProps
  extends Omit<ChatContent, 'documentsGate'>,
    Omit<SelectionSurfaceProps, 'onAddToPrompt' | 'sourceLabel'> {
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
    () => ({ readsRoomAttachments, isCompactCloudAgentCards, documentsGate, onCanvasAnnotated }),
    [readsRoomAttachments, isCompactCloudAgentCards, documentsGate, onCanvasAnnotated],
  );
  return (
    <ChatContentContext value={content}>
      <SelectionSurface {...surface} onAddToPrompt={onAddSelectionToPrompt} />
    </ChatContentContext>
  );
}
