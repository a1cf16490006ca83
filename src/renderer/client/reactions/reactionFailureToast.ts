import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import type { ToastEntry } from '../notices/Toasts.tsx';
import { useClient } from '../useClient.tsx';
import { text } from './messages.ts';

export function useReactionFailureToast(): ToastEntry | null {
  const say = useTranslate();
  const { snapshots, dismiss } = useClient().reactionFailureNotice;
  const failure = useStore(snapshots);
  if (!failure) return null;
  return {
    key: `reaction-failure-${failure.sequence}`,
    notice: {
      kind: 'error',
      text: say(failure.isUnanswered ? text.reactionUnanswered : text.reactionRefused),
    },
    onDismiss: dismiss,
  };
}
