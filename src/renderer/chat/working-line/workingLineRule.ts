import type { SetupFlow } from '../rows/setup/setupFlow.ts';

type SetupRule =
  'paced-line' | 'awaiting-opener' | 'automations-tap' | 'row-after-answer' | 'plugins-picking';

export interface TypingFacts {
  setup: SetupFlow | null;
  isSessionRunning: boolean;
  /** The run only waits for the card at the conversation's end. */
  isRunLeftoverUnderCard: boolean;
  isGreetingHeld: boolean;
  isModelComposing: boolean;
  isChatStarting: boolean;
}

export type TypingIndicatorDecision = { isAgentRunning: boolean; isComposing: boolean } & (
  | { visible: 'none'; rule: 'run-hidden-under-card' | 'idle' }
  | { visible: 'typing'; rule: 'typing-next-row' | 'model-typing' }
  | { visible: 'working'; rule: 'greeting' | SetupRule | 'own-run' | 'chat-starting' }
);

function setupRuleOf(setup: SetupFlow): SetupRule | null {
  if (setup.heldHead !== null) return 'paced-line';
  if (setup.flow === 'team-copy' && setup.isAwaitingOpener) return 'awaiting-opener';
  if (setup.flow === 'team-copy' && setup.isAutomationsTapPending) return 'automations-tap';
  if (setup.isAwaitingRowAfterAnswer) return 'row-after-answer';
  return setup.isPluginsPicking ? 'plugins-picking' : null;
}

const expectsNextRow = ({ heldHead, hasBurstShownLine, isAwaitingRowAfterAnswer }: SetupFlow) =>
  heldHead !== null || (isAwaitingRowAfterAnswer && !hasBurstShownLine);

/** What stands under the last row, and why. */
export function typingIndicatorRuleOf(facts: TypingFacts): TypingIndicatorDecision {
  const { setup, isSessionRunning, isGreetingHeld } = facts;
  const setupRule = setup && setupRuleOf(setup);
  const isOwnRun = isSessionRunning && !facts.isRunLeftoverUnderCard;
  const expectsNext = setup !== null && expectsNextRow(setup) && !isSessionRunning;
  const state = {
    isAgentRunning: isOwnRun || isGreetingHeld || setupRule !== null,
    isComposing: expectsNext || facts.isModelComposing,
  };
  if (!state.isAgentRunning && !facts.isChatStarting)
    return { ...state, visible: 'none', rule: isSessionRunning ? 'run-hidden-under-card' : 'idle' };
  if (state.isComposing)
    return { ...state, visible: 'typing', rule: expectsNext ? 'typing-next-row' : 'model-typing' };
  const rule = isGreetingHeld ? 'greeting' : (setupRule ?? (isOwnRun ? 'own-run' : 'chat-starting'));
  return { ...state, visible: 'working', rule };
}
