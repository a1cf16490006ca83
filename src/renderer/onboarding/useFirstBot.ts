import { type RefObject, useEffect, useEffectEvent } from 'react';
import type { OnboardingRun } from '../client/account/first-run/onboardingRun.ts';
import { useClient } from '../client/useClient.tsx';
import { prefersReducedMotion } from '../platform/motion/reducedMotion.ts';
import { useStore } from '../platform/stores/useStoreSelector.ts';

/** For the Bot, which reads English. */
const contextOf = ({ role }: Pick<OnboardingRun, 'role'>) =>
  role === null || role === 'other' ? '' : `What the user works on, by their own account: ${role}.`;

/** Makes the first Bot once it is wanted, and then leads to its chat. */
export function useFirstBot({
  isWanted,
  hasEntered,
  heroRef,
}: {
  isWanted: boolean;
  /** The hero has reached the place that it sets off from. */
  hasEntered: boolean;
  heroRef: RefObject<HTMLElement | null>;
}) {
  const { firstBot, firstRun, onboardingRun, selection, botHandOff } = useClient();
  const bot = useStore(firstBot.snapshots);

  const make = () => {
    const run = onboardingRun.snapshots.get();
    firstBot.make({
      creatorContext: contextOf(run),
      wasConnectScreenShown: run.steps.includes('connect'),
    });
  };
  const finish = () => {
    const { role, dailyTools: tools } = onboardingRun.snapshots.get();
    firstRun.reportOnboardingCompleted({ ...(role && { role }), tools });
    firstRun.completeOnboarding();
  };
  const settle = useEffectEvent(() => {
    if (bot.kind === 'none') return make();
    if (bot.kind === 'needless') return finish();
    if (bot.kind !== 'made' || !hasEntered) return;
    const mark = heroRef.current?.getBoundingClientRect();
    if (mark && !prefersReducedMotion())
      botHandOff.begin(bot.agentId, { x: mark.x, y: mark.y, sizePx: mark.width });
    selection.select(bot.agentId);
    finish();
  });
  useEffect(() => {
    if (isWanted) settle();
  }, [isWanted, hasEntered, bot]);

  return { hasFailed: isWanted && bot.kind === 'failed', onRetry: make, onGoOn: finish };
}
