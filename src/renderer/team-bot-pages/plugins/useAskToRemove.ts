import { useAlert } from '../../client/notices/useAlert.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

/** Asks before everybody who uses the Bot loses something. */
export function useAskToRemove({ name: botName }: AgentRow): (name: string) => Promise<boolean> {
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
