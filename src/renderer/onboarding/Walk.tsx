import { type ReactNode, useEffect, useId, useMemo, useRef, useState, useSyncExternalStore } from 'react';
import type { OnboardingStep } from '../client/account/first-run/onboardingSteps.ts';
import { useAuthState } from '../client/account/useAuth.ts';
import { useClient } from '../client/useClient.tsx';
import { prefersReducedMotion } from '../platform/motion/reducedMotion.ts';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { useStore } from '../platform/stores/useStoreSelector.ts';
import { createLimitedTicker, type TickerOptions } from './cast/limitedTicker.ts';
import { OnboardingCast } from './cast/OnboardingCast.tsx';
import { text } from './messages.ts';
import { SignedInAccount } from './SignedInAccount.tsx';
import { StepStage } from './step-frame/StepFrame.tsx';
import { ConnectStep } from './steps/ConnectStep.tsx';
import { HandOffStep } from './steps/HandOffStep.tsx';
import { DemoStep, JobsStep, MeetStep } from './steps/introduction.tsx';
import { AttributionStep, RoleStep } from './steps/questions.tsx';
import { createOnboardingTimers, type OnboardingTimers } from './timers.ts';
import { useFirstBot } from './useFirstBot.ts';
import './walk.css';

/** Ticks before somebody begins to write. */
const MEET_LEAD_IN = 20;

/** Shows a new account around, and ends with its first Bot. */
export function Walk() {
  const say = useTranslate();
  const headingId = useId();
  const { clock, onboardingRun } = useClient();
  const run = useStore(onboardingRun.snapshots);
  const { status } = useAuthState();
  const email = status.kind === 'logged-in' ? (status.email ?? null) : null;
  const [timers] = useState(() => createOnboardingTimers(clock));
  const prompt = say(text.meetPrompt);
  const { step } = run;
  const count = useSceneCount(step, timers, MEET_LEAD_IN + prompt.length);
  const typedCount = Math.max(0, count - MEET_LEAD_IN);
  const beat = step === 'meet' ? meetBeatOf(typedCount, prompt.length) : count;
  const leaving = useLeavingScene({ step, beat }, timers);

  const heroRef = useRef<HTMLDivElement>(null);
  const firstBot = useFirstBot({ isWanted: step === 'hand-off', hasEntered: beat > 1, heroRef });

  const contentOf = (shown: OnboardingStep, shownBeat: number): ReactNode => {
    const way = {
      headingId: `${headingId}${shown}`,
      beat: shownBeat,
      onForward: () => onboardingRun.advance(shown),
      onBack: () => onboardingRun.goBack(shown),
    };
    switch (shown) {
      case 'meet':
        return <MeetStep {...way} {...{ prompt, typedCount }} />;
      case 'computer-demo':
        return <DemoStep {...way} />;
      case 'jobs':
        return <JobsStep {...way} />;
      case 'role':
        return (
          <RoleStep
            {...way}
            selectedId={run.role}
            finishesWalk={run.steps.at(-2) === 'role'}
            onSelect={onboardingRun.chooseRole}
          />
        );
      case 'connect':
        return <ConnectStep {...way} email={email} />;
      case 'attribution':
        return (
          <AttributionStep
            {...way}
            order={run.attributionOrder}
            selectedId={run.attribution}
            onSelect={onboardingRun.chooseAttribution}
          />
        );
      case 'hand-off':
        return <HandOffStep {...way} {...firstBot} timers={timers} />;
      case 'landing':
        return null;
    }
  };

  return (
    <div className="tamb-onboarding tamb-walk">
      <OnboardingCast {...{ step, beat, heroRef }} hasFailed={firstBot.hasFailed} />
      {[...(leaving ? [leaving] : []), { step, beat }].map((scene) => (
        <StepStage key={scene.step} headingId={`${headingId}${scene.step}`} isExiting={scene.step !== step}>
          {contentOf(scene.step, scene.beat)}
        </StepStage>
      ))}
      <SignedInAccount isArriving={step === 'meet' && beat < 1} />
    </div>
  );
}

const meetBeatOf = (typedCount: number, length: number) =>
  typedCount === 0 ? -1 : Math.max(0, typedCount - length);

/** How far the scene of a step has come. Who wants no motion sees a moment that says it all. */
function useSceneCount(step: OnboardingStep, timers: OnboardingTimers, meetLimit: number): number {
  const ticker = useMemo(() => {
    const isActive = !prefersReducedMotion();
    const { meetScene, meetVigil: pastLimit, demoScene, jobsScene, handOffScene } = timers;
    const start = (policy: typeof meetScene, still: number, options: Omit<TickerOptions, 'isActive'>) =>
      createLimitedTicker(policy, { ...options, isActive, ...(!isActive && { initial: still }) });
    switch (step) {
      case 'meet':
        return start(meetScene, meetLimit, { limit: meetLimit, pastLimit });
      case 'computer-demo':
        return start(demoScene, 1, { initial: -1, limit: Infinity });
      case 'jobs':
        return start(jobsScene, 2, { limit: 2 });
      default:
        return start(handOffScene, 4, { initial: -1, limit: 4 });
    }
  }, [step, timers, meetLimit]);
  return useSyncExternalStore(ticker.subscribe, ticker.read);
}

interface Scene {
  step: OnboardingStep;
  beat: number;
}

/** The step that was left, as it stood, for as long as it takes to go. */
function useLeavingScene(current: Scene, { stepExit }: OnboardingTimers): Scene | null {
  const [last, setLast] = useState(current);
  const [leaving, setLeaving] = useState<Scene | null>(null);
  if (last.step !== current.step) setLeaving(last);
  if (last.step !== current.step || last.beat !== current.beat) setLast(current);
  useEffect(() => {
    if (!leaving) return;
    const end = stepExit.wrap(() => setLeaving(null));
    end();
    return end.dispose;
  }, [leaving, stepExit]);
  return leaving && leaving.step !== current.step ? leaving : null;
}
