import { useEffect, useEffectEvent } from 'react';
import { useShowToast } from '../../client/notices/Toasts.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

/** Shows wherever the user is by now, so that they don't go on talking to a line that is gone. */
export function BrokenCallToast({ agentName }: { agentName: string }) {
  const say = useTranslate();
  const showToast = useShowToast();
  const tell = useEffectEvent(() =>
    showToast({ kind: 'error', text: say(text.brokeOff, { name: agentName }) }),
  );
  useEffect(() => tell(), []);
  return null;
}
