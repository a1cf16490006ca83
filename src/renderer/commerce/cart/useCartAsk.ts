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
 * Asks the Bot for something, and tells whether it knows or will hear. Each request goes out, also the same again: a
 * checkout that was cancelled a moment ago can be begun anew.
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
