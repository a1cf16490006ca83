import { useEffect } from 'react';
import { useAlert } from '../../client/notices/useAlert.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

/**
 * Asks before a Bot is taken from everybody who writes to it in another service. The question closes with its dialog: a
 * notification may open another Bot's chat under it, and a yes would then remove that Bot's app.
 */
export function useRemovalQuestion(names: { agentName: string; service: string }): () => Promise<boolean> {
  const say = useTranslate();
  const alerts = useAlert();
  useEffect(
    () => () => {
      if (alerts.isPending()) alerts.cancel();
    },
    [alerts],
  );
  return () =>
    alerts.raise({
      kind: 'confirm',
      title: say(text.removeTitle, names),
      description: say(text.removeDetail, names),
      confirmLabel: say(text.remove),
      destructive: true,
    });
}
