import { useCallback, useMemo } from 'react';
import { realClock } from '../../../../foundation/clock.ts';
import { useShowToast } from '../../../client/notices/Toasts.tsx';
import { sendPromptWithEffects } from '../../../client/send/sendPrompt.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useTranscriptInteractions } from '../../entry-views/pieces/TranscriptInteractions.tsx';
import { text } from '../../messages.ts';
import { useViewedSessionId } from '../../../client/selection/useViewedSessionId.ts';
import { type AskAgent, type CardAsk, createAskAgent, toCardAsk } from './askAgent.ts';

export function useAskAgentFor(
  agentId: string | null | undefined,
  canSend: boolean,
  { keepsPlace = false } = {},
): AskAgent | null {
  const client = useClient();
  const sessionId = useViewedSessionId(agentId);
  return useMemo(
    () =>
      agentId && canSend
        ? createAskAgent({
            agentId,
            sessionId,
            sendPrompt: (args) => sendPromptWithEffects(client, args),
            clock: realClock,
            keepsPlace,
          })
        : null,
    [agentId, canSend, sessionId, client, keepsPlace],
  );
}

/** For asking the Bot whose conversation holds the card. */
export function useAskAgent(how?: { keepsPlace: boolean }): AskAgent | null {
  const { agentId, isReadOnly } = useTranscriptInteractions();
  return useAskAgentFor(agentId, !isReadOnly, how);
}

export const useCardAsk = (): CardAsk | null => useAsCardAsk(useAskAgent());

/** Says that a card's prompt wasn't sent, since it has no draft to go back to. */
export function useUnsentToast(): () => void {
  const showToast = useShowToast();
  const failureText = useTranslate()(text.sendFailed);
  return useCallback(() => showToast({ kind: 'error', text: failureText }), [showToast, failureText]);
}

export function useAsCardAsk(ask: AskAgent | null): CardAsk | null {
  const tellUnsent = useUnsentToast();
  return useMemo(() => toCardAsk(ask, tellUnsent), [ask, tellUnsent]);
}
