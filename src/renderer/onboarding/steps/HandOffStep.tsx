import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import type { BoxPhase } from '../../client/box/boxStatus.ts';
import { ComputerProgressBar } from '../../computer/rebuild-progress/ComputerProgressBar.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { ProgressRing } from '../../platform/ui-kit/status/ProgressRing.tsx';
import { text } from './messages.ts';
import { ScenePin, StepFooter, StepFrame } from '../step-frame/StepFrame.tsx';
import type { OnboardingTimers } from '../timers.ts';
import { useBoxReadiness } from '../useBoxReadiness.ts';

export interface HandOffStepProps {
  headingId: string;
  beat: number;
  hasFailed: boolean;
  timers: OnboardingTimers;
  onRetry: () => void;
  onGoOn: () => void;
}

const boxTexts: Readonly<Record<BoxPhase, MessageId>> = {
  off: text.boxStarting,
  starting: text.boxStarting,
  pulling: text.boxPulling,
  running: text.boxConnecting,
  local: text.boxConnecting,
};

/** Beats without a text: usually, the Bot is made by then. */
const QUIET_BEATS = 4;

/** The first Bot is being made. */
export function HandOffStep({ headingId, beat, hasFailed, timers, onRetry, onGoOn }: HandOffStepProps) {
  const say = useTranslate();
  const { isReady, state, pullPercent } = useBoxReadiness(timers.boxProbe);
  if (hasFailed)
    return (
      <StepFrame
        headingId={headingId}
        title={say(text.stuckTitle)}
        lead={say(text.stuckLead)}
        footer={
          <>
            <StepFooter forwardLabel={say(text.tryAgain)} onForward={onRetry} />
            <Button size="lg" onClick={onGoOn}>
              {say(text.goOnWithout)}
            </Button>
          </>
        }
      />
    );
  return (
    <StepFrame
      className={beat < QUIET_BEATS ? 'tamb-onboarding__quiet' : undefined}
      headingId={headingId}
      title={say(text.movingTitle)}
      lead={say(text.movingLead)}
      footer={null}
    >
      <ScenePin y={56} pin="top" width={320} className="tamb-onboarding__box">
        {pullPercent !== null && !isReady && <ComputerProgressBar value={pullPercent / 100} />}
        <p>
          <ProgressRing decorative indeterminate size={14} />
          <span role="status">{say(isReady ? text.boxReady : boxTexts[state ?? 'off'])}</span>
        </p>
      </ScenePin>
    </StepFrame>
  );
}
