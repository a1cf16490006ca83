import { realClock } from '../../../foundation/clock.ts';
import { createAskAgent, hasLanded } from '../../chat/cards/actions/askAgent.ts';
import { type SendPromptArgs, sendPromptWithEffects } from '../../client/send/sendPrompt.ts';
import { useClient } from '../../client/useClient.tsx';

interface CartRequest extends Pick<SendPromptArgs, 'keepsPlace' | 'waitsForOtherWindows'> {
  prompt: string;
  shownText: string;
  sessionId: string;
}

/**
 * Asks the Bot for something, and returns whether the request went through. A repeated request is sent as well: the
 * user may restart a checkout that they have just cancelled.
 */
export function useCartAsk(agentId: string) {
  const client = useClient();
  return (area: string, { prompt, shownText, sessionId, ...how }: CartRequest): Promise<boolean> => {
    const ask = createAskAgent({
      agentId,
      sessionId,
      sendPrompt: (args) => sendPromptWithEffects(client, { ...args, ...how }),
      clock: realClock,
    });
    return hasLanded(area, ask(prompt, shownText));
  };
}
