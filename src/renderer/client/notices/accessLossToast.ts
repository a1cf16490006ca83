import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { useClient } from '../useClient.tsx';
import { text } from './messages.ts';
import type { ToastEntry } from './Toasts.tsx';

export function useAccessLossToast(): ToastEntry | null {
  const say = useTranslate();
  const { snapshots, dismiss } = useClient().accessLossNotice;
  const loss = useStore(snapshots);
  if (!loss) return null;
  const { sequence, agentName: name, what } = loss;
  const sentence = what === 'management' ? text.managementLost : text.accessLost;
  return {
    key: `access-loss-${sequence}`,
    notice: {
      kind: what === 'access-refused' ? 'error' : 'info',
      text: name ? say(sentence, { name }) : say(text.accessLostUnnamed),
    },
    onDismiss: dismiss,
  };
}
