import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { useClient } from '../useClient.tsx';
import { text } from './messages.ts';
import type { AccessLoss } from './noticesModule.ts';
import type { ToastEntry } from './Toasts.tsx';

const SENTENCES = {
  access: text.accessLost,
  'access-refused': text.accessLost,
  group: text.groupLost,
  management: text.managementLost,
} satisfies Record<AccessLoss['what'], MessageId>;

export function useAccessLossToast(): ToastEntry | null {
  const say = useTranslate();
  const { snapshots, dismiss } = useClient().accessLossNotice;
  const loss = useStore(snapshots);
  if (!loss) return null;
  const { sequence, agentName: name, what } = loss;
  return {
    key: `access-loss-${sequence}`,
    notice: {
      kind: what === 'access-refused' ? 'error' : 'info',
      text: name ? say(SENTENCES[what], { name }) : say(text.accessLostUnnamed),
    },
    onDismiss: dismiss,
  };
}
