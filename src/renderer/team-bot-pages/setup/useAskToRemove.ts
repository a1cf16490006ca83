import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { useAlert } from '../../client/notices/useAlert.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';

/** Asks before everybody who uses the Bot loses something. */
export function useAskToRemove(
  { name: botName }: AgentRow,
  text: Record<'removeTitle' | 'removeDetail' | 'remove', MessageId>,
): (name: string) => Promise<boolean> {
  const say = useTranslate();
  const alerts = useAlert();
  return (name) =>
    alerts.raise({
      kind: 'confirm',
      title: say(text.removeTitle, { name }),
      description: say(text.removeDetail, { botName }),
      confirmLabel: say(text.remove),
      destructive: true,
    });
}
