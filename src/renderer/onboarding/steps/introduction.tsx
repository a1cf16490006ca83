import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { demoAt, demoScreen, JOB_PITCH_PX, jobBots } from '../cast/castTable.ts';
import { DemoBlock, DemoWindowLights } from '../cast/demoProps.tsx';
import { text } from './messages.ts';
import { ScenePin, StepFooter, StepFrame } from '../step-frame/StepFrame.tsx';
import './introduction.css';

interface IntroductionProps {
  headingId: string;
  beat: number;
  onForward: () => void;
  onBack?: () => void;
}

export interface MeetStepProps extends IntroductionProps {
  prompt: string;
  typedCount: number;
}

/** Somebody writes to the Bot, and it answers. */
export function MeetStep({ headingId, beat, prompt, typedCount, onForward }: MeetStepProps) {
  const say = useTranslate();
  const isSent = beat > 0;
  return (
    <StepFrame
      headingId={headingId}
      title={say(text.meetTitle)}
      lead={say(text.meetLead)}
      footer={<StepFooter onForward={onForward} />}
    >
      <ScenePin y={54} pin="top" width={400} className="tamb-meet" ariaHidden>
        {isSent ? (
          <>
            <p className="tamb-meet__sent">{prompt}</p>
            <p className="tamb-meet__answer" data-shown={beat > 1 || undefined}>
              {say(text.meetAnswer)}
            </p>
          </>
        ) : (
          <div className="tamb-meet__field">
            <p>{prompt.slice(0, typedCount)}</p>
            <Icon name="plus" size="md" />
            <span>
              <Icon name="arrow-up" size="md" />
            </span>
          </div>
        )}
      </ScenePin>
    </StepFrame>
  );
}

/** The Bot works on a computer, whose pointer is part of the cast. */
export function DemoStep({ headingId, beat, onForward, onBack }: IntroductionProps) {
  const say = useTranslate();
  const { does } = demoAt(beat) as { does?: string };
  return (
    <StepFrame
      headingId={headingId}
      title={say(text.demoTitle)}
      lead={say(text.demoLead)}
      hasScreen
      footer={<StepFooter {...{ onForward, onBack }} />}
    >
      <ScenePin y={demoScreen.top} pin="top" width={`${demoScreen.width}px`} className="tamb-demo" ariaHidden>
        <div className="tamb-demo__window" data-closed={does === 'close' || undefined}>
          <DemoWindowLights isClosePressed={does === 'press-close'} />
          <DemoBlock left={24} top={52} width={92} height={12} radius={6} ink="#c6d0d4" />
          <DemoBlock left={24} top={78} width={120} height={8} radius={4} ink="#e3e8ea" />
          <DemoBlock left={24} top={94} width={104} height={8} radius={4} ink="#e3e8ea" />
          <DemoBlock left={24} top={110} width={112} height={8} radius={4} ink="#e3e8ea" />
          <DemoBlock
            {...{ left: 24, top: 138, width: 84, height: 28, radius: 8, ink: '#3f7d80' }}
            isPressed={does === 'press-button'}
          />
          <DemoBlock left={176} top={52} width={208} height={150} radius={10} ink="#e9f0ee" />
          <svg viewBox="252 124 168 116" data-shown={beat !== 0 || undefined}>
            <path d="M252 206l44-46 32 24 40-56 52 34v44Z" fill="#9cc3b8" />
          </svg>
        </div>
      </ScenePin>
    </StepFrame>
  );
}

const BUBBLE_OFFSET_PX = 60;

export function JobsStep({ headingId, beat, onForward, onBack }: IntroductionProps) {
  const say = useTranslate();
  return (
    <StepFrame
      className="tamb-onboarding__jobs"
      headingId={headingId}
      title={say(text.jobsTitle)}
      lead={say(text.jobsLead)}
      footer={<StepFooter {...{ onForward, onBack }} />}
    >
      {jobBots.map(({ id, bubble, jobsPosition: { x, y } }) => (
        <ScenePin
          key={id}
          x={x}
          y={y + BUBBLE_OFFSET_PX}
          pin="top"
          width={`calc((${JOB_PITCH_PX}px - 16px) * var(--row-fit))`}
        >
          <p className="tamb-onboarding__job-bubble" data-shown={beat >= 2 || undefined}>
            {say(bubble)}
          </p>
        </ScenePin>
      ))}
    </StepFrame>
  );
}
