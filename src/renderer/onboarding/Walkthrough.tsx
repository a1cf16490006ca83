import { type ReactNode, useId, useRef, useState } from 'react';
import type { OnboardingStep } from '../client/account/first-run/stepOrder.ts';
import { useAuthState } from '../client/account/useAuth.ts';
import { useClient } from '../client/useClient.tsx';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { useStore } from '../platform/stores/useStoreSelector.ts';
import { OnboardingCast } from './cast/OnboardingCast.tsx';
import { AccountChip } from './AccountChip.tsx';
import { text } from './steps/messages.ts';
import { StepStage } from './step-frame/StepFrame.tsx';
import { ConnectStep } from './steps/ConnectStep.tsx';
import { HandOffStep } from './steps/HandOffStep.tsx';
import { DemoStep, JobsStep, MeetStep } from './steps/introduction.tsx';
import { AttributionStep, RoleStep } from './steps/questions.tsx';
import { createOnboardingTimers } from './timers.ts';
import { useFirstBot } from './useFirstBot.ts';
import { useLeavingScene, useSceneBeat } from './useScene.ts';
import './walkthrough.css';

/** Shows a new account around, and ends with its first Bot. */
export function Walkthrough() {
  const say = useTranslate();
  const headingId = useId();
  const { clock, onboardingRun } = useClient();
  const run = useStore(onboardingRun.snapshots);
  const { status } = useAuthState();
  const email = status.kind === 'logged-in' ? (status.email ?? null) : null;
  const [timers] = useState(() => createOnboardingTimers(clock));
  const prompt = say(text.meetPrompt);
  const { step } = run;
  const { beat, typedCount } = useSceneBeat(step, timers, prompt.length);
  const leaving = useLeavingScene({ step, beat }, timers);

  const heroRef = useRef<HTMLDivElement>(null);
  const firstBot = useFirstBot({ isWanted: step === 'hand-off', hasEntered: beat > 1, heroRef });

  const renderStepContent = (shown: OnboardingStep, shownBeat: number): ReactNode => {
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
      case 'tools':
      case 'create':
        return null;
    }
  };

  return (
    <div className="tamb-onboarding tamb-walk">
      <OnboardingCast {...{ step, beat, heroRef }} draft={run.draft} hasFailed={firstBot.hasFailed} />
      {[...(leaving ? [leaving] : []), { step, beat }].map((scene) => (
        <StepStage key={scene.step} headingId={`${headingId}${scene.step}`} isExiting={scene.step !== step}>
          {renderStepContent(scene.step, scene.beat)}
        </StepStage>
      ))}
      <AccountChip arriving={step === 'meet' && beat < 1} />
    </div>
  );
}
