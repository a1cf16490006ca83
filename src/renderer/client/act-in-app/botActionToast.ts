import { reportOutcome } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import type { ToastEntry } from '../notices/Toasts.tsx';
import { useClient } from '../useClient.tsx';
import type { Affordance } from './botActionsStore.ts';
import { text } from './messages.ts';

export function useBotActionToast(): ToastEntry | null {
  const say = useTranslate();
  const { snapshots, dismiss } = useClient().botActions;
  const { affordance } = useStore(snapshots);
  if (!affordance) return null;
  return { key: `bot-action-${affordance.sequence}`, notice: noticeOf(affordance), onDismiss: dismiss };

  function noticeOf(shown: Affordance): ToastEntry['notice'] {
    const words = typeof shown.text === 'function' ? shown.text() : shown.text;
    if (shown.kind === 'notice') return { kind: shown.tone, text: words };
    const action =
      shown.kind === 'undo'
        ? { label: say(text.undo), onPress: () => reportOutcome('act-in-app', shown.undo()) }
        : {
            label: shown.label ?? say(text.open),
            onPress() {
              dismiss();
              shown.open();
            },
          };
    return { kind: 'info', text: words, action };
  }
}
