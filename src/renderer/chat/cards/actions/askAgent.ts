import type { Clock } from '../../../../foundation/clock.ts';
import { taskOfSession } from '../../../../foundation/model/bots/sessionIds.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import type { SendPromptArgs } from '../../../client/send/sendPrompt.ts';
import { captureError } from '../../../platform/errorReports.ts';

export type AskOutcome = { kind: 'landed' } | { kind: 'failed'; error: unknown };

/** `displayText` stands for the prompt in the conversation. Never rejects. */
export type AskAgent = (
  prompt: string,
  displayText?: string,
  onNonce?: (nonce: string) => void,
) => Promise<AskOutcome>;

export type CardAsk = (prompt: string, displayText?: string) => void;

/** A send may land between the two clicks of a double click. */
const REPEAT_MS = 1000;

const richTextOf = (text: string) =>
  JSON.stringify({ type: 'doc', content: [{ type: 'paragraph', content: [{ type: 'text', text }] }] });

/**
 * Doesn't send the same prompt again while it is on its way or has just landed: the repeat gets the first one's
 * outcome.
 */
export function createAskAgent(deps: {
  agentId: string;
  sessionId: string | undefined;
  sendPrompt(args: SendPromptArgs): Promise<void>;
  clock: Clock;
  keepsPlace?: boolean;
}): AskAgent {
  const { agentId, sessionId, sendPrompt, clock, keepsPlace } = deps;
  const taskId = taskOfSession(sessionId ?? '');
  const recent = new Map<string, Promise<AskOutcome>>();

  const send: AskAgent = (prompt, displayText, onNonce) =>
    sendPrompt({
      agentId,
      prompt,
      initiator: 'card_action',
      ...(sessionId && { sessionId }),
      ...(taskId !== null && { taskId }),
      ...(keepsPlace && { keepsPlace }),
      ...(displayText && { richText: richTextOf(displayText), conversationNamePrompt: displayText }),
      ...(onNonce && { onJournaled: ({ nonce }) => onNonce(nonce) }),
    }).then(
      () => {
        createDelayPolicy({ name: 'card-prompt-repeat', delayMs: REPEAT_MS, clock }).arm(() =>
          recent.delete(prompt),
        );
        return { kind: 'landed' };
      },
      (error: unknown) => {
        recent.delete(prompt);
        return { kind: 'failed', error };
      },
    );

  return (prompt, ...rest) => {
    const outcome = recent.get(prompt) ?? send(prompt, ...rest);
    recent.set(prompt, outcome);
    return outcome;
  };
}

/** Reports a failure under `area`. */
export async function hasLanded(area: string, asked: Promise<AskOutcome>): Promise<boolean> {
  const outcome = await asked;
  if (outcome.kind === 'failed') captureError(outcome.error, { area });
  return outcome.kind === 'landed';
}

export const toCardAsk = (ask: AskAgent | null, onFailed: () => void): CardAsk | null =>
  ask &&
  ((prompt, displayText) =>
    void hasLanded('card-ask', ask(prompt, displayText)).then((isSent) => isSent || onFailed()));
