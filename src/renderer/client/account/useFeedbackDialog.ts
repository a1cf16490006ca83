import { useMemo } from 'react';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { useClient } from '../useClient.tsx';
import type { FeedbackDialogStore } from './feedback.ts';

export interface FeedbackDialogView extends Pick<FeedbackDialogStore, 'open' | 'close' | 'submit'> {
  isOpen: boolean;
  defaultIncludeConversationId: boolean;
}

export function useFeedbackDialog(): FeedbackDialogView {
  const { feedbackDialog } = useClient();
  const state = useStore(feedbackDialog.snapshots);
  const isOpen = state.kind === 'open';
  const defaultIncludeConversationId = isOpen && state.isPrivacyModeOff;
  return useMemo(() => {
    const { open, close, submit } = feedbackDialog;
    return { isOpen, defaultIncludeConversationId, open, close, submit };
  }, [feedbackDialog, isOpen, defaultIncludeConversationId]);
}
