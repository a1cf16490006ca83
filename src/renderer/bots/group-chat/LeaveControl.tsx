import { useShowToast } from '../../client/notices/Toasts.tsx';
import { useClient } from '../../client/useClient.tsx';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { captureError } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

export function LeaveControl({ agentId, name }: { agentId: string; name: string }) {
  const say = useTranslate();
  const showToast = useShowToast();
  const { alert, orvoBotMessagingGroupChatLog } = useClient();

  /** A returned text is a failure: the dialog stays open and shows it. */
  async function perform() {
    const outcome = await orvoBotMessagingGroupChatLog.leave(agentId).catch((error: unknown) => {
      captureError(error, { area: 'messaging-group' });
      return 'failed' as const;
    });
    const words = say(text[outcome], { name });
    if (outcome !== 'left' && outcome !== 'not_in_group' && outcome !== 'muted') return words;
    showToast({ kind: outcome === 'left' ? 'success' : 'info', text: words });
    return null;
  }
  const ask = () =>
    void alert.alert({
      kind: 'confirm',
      title: say(text.leaveTitle, { name }),
      description: say(text.leaveDetail),
      confirmLabel: say(text.remove),
      destructive: true,
      initialFocus: 'cancel',
      perform,
    });
  return (
    <Button variant="secondary" size="sm" onClick={ask}>
      {say(text.leave)}
    </Button>
  );
}
