import { errorMessage } from '../../../foundation/errors/errorText.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { useClient } from '../useClient.tsx';
import { text } from './messages.ts';
import type { ToastEntry } from './Toasts.tsx';

export function usePinRefusalToast(): ToastEntry | null {
  const say = useTranslate();
  const { snapshots, dismiss } = useClient().uiState.pinRefusal;
  const refusal = useStore(snapshots);
  return (
    refusal && {
      key: `pin-refusal-${refusal.sequence}`,
      notice: { kind: 'error', text: say(text.pinsRefused), description: errorMessage(refusal.error) },
      onDismiss: dismiss,
    }
  );
}
