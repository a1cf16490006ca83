import { expect, test } from 'vitest';
import type { SetupFlow } from '../rows/setup/setupFlow.ts';
import { type TypingFacts, typingIndicatorRuleOf } from './workingLineRule.ts';

const holding: SetupFlow = {
  flow: 'team-setup',
  heldHead: 'line',
  hasBurstShownLine: true,
  isAwaitingRowAfterAnswer: false,
  isPluginsPicking: false,
};

test.each<[Partial<TypingFacts>, string]>([
  [{}, 'none idle'],
  [{ isSessionRunning: true, isRunLeftoverUnderCard: true }, 'none run-hidden-under-card'],
  [{ isGreetingHeld: true, isModelComposing: true }, 'typing model-typing'],
  [{ isGreetingHeld: true }, 'working greeting'],
  [{ setup: holding }, 'typing typing-next-row'],
  [{ setup: holding, isSessionRunning: true }, 'working paced-line'],
  [{ isChatStarting: true }, 'working chat-starting'],
])('for %j the working line is “%s”', (facts, expected) => {
  const { visible, rule } = typingIndicatorRuleOf({
    setup: null,
    isSessionRunning: false,
    isRunLeftoverUnderCard: false,
    isGreetingHeld: false,
    isModelComposing: false,
    isChatStarting: false,
    ...facts,
  });
  expect(`${visible} ${rule}`).toBe(expected);
});
