import { useEffect } from 'react';
import { useClient } from '../../client/useClient.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { startCallWith } from './startCallWith.ts';

/** Begins the call that a Bot has offered, wherever the user is by then. */
export function CallStarter() {
  const client = useClient();
  const texts = useTexts();
  const { botActions, roster, selection, voiceCalls } = client;
  useEffect(
    () =>
      botActions.lendVoiceCallStarter((id) => {
        const agent = roster.agentNow(id);
        if (!agent || !voiceCalls.canBeCalled(agent)) return 'unavailable';
        selection.select(id);
        void startCallWith(client, texts, { id, name: agent.name.trim() || 'Bot' });
        return 'started';
      }),
    [client, texts, botActions, roster, selection, voiceCalls],
  );
  return null;
}
