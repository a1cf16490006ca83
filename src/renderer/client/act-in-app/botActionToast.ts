import { reportOutcome } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import type { ToastEntry } from '../notices/Toasts.tsx';
import { useClient } from '../useClient.tsx';
import { text } from './messages.ts';

export function useBotActionToast(): ToastEntry | null {
  const say = useTranslate();
  const { snapshots, dismiss } = useClient().botActions;
  const { affordance } = useStore(snapshots);
  if (!affordance) return null;
  const notice: ToastEntry['notice'] =
    affordance.kind === 'notice'
      ? { kind: affordance.tone, text: affordance.text }
      : {
          kind: 'info',
          text: affordance.text,
          action: { label: say(text.undo), onPress: () => reportOutcome('act-in-app', affordance.undo()) },
        };
  return { key: `bot-action-${affordance.sequence}`, notice, onDismiss: dismiss };
}
