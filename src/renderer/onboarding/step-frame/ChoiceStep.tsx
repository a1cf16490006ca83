import { type CSSProperties, useEffect, useRef } from 'react';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import type { BotColor } from '../../platform/mascot/design/colors.ts';
import { RadioButton, RadioGroup } from '../../platform/ui-kit/choices/Radio.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import type { IconName } from '../../platform/ui-kit/icon/namedIcons.ts';
import { text } from '../messages.ts';
import './choices.css';
import { ScenePin, StepFooter, StepFrame } from './StepFrame.tsx';

export interface Choice<Id extends string> {
  id: Id;
  label: MessageId;
  icon: IconName;
  tone: BotColor;
}

type ChoiceLayout = 'stacked' | 'inline';

export interface ChoiceStepProps<Id extends string> {
  headingId: string;
  title: string;
  choices: readonly Choice<Id>[];
  layout?: ChoiceLayout;
  selectedId: Id | null;
  /** No question follows. */
  finishesWalk: boolean;
  onSelect: (id: Id) => void;
  onForward: () => void;
  onBack: () => void;
}

const CHOICES_Y_PX = -24;

/** A question that may be skipped. */
export function ChoiceStep<Id extends string>({
  headingId,
  title,
  finishesWalk,
  onForward,
  onBack,
  ...choices
}: ChoiceStepProps<Id>) {
  const say = useTranslate();
  const way = choices.selectedId
    ? finishesWalk && { forwardLabel: say(text.continue) }
    : { forwardLabel: say(text.skip), forwardVariant: 'secondary' as const };
  return (
    <StepFrame
      {...{ headingId, title }}
      footer={<StepFooter {...way} isFocused={false} {...{ onForward, onBack }} />}
    >
      <ScenePin y={CHOICES_Y_PX} pin="top">
        <ChoiceCards {...choices} labelledBy={headingId} />
      </ScenePin>
    </StepFrame>
  );
}

function ChoiceCards<Id extends string>({
  choices,
  labelledBy,
  layout = 'stacked',
  selectedId,
  onSelect,
}: Pick<ChoiceStepProps<Id>, 'choices' | 'layout' | 'selectedId' | 'onSelect'> & { labelledBy: string }) {
  const say = useTranslate();
  const group = useRef<HTMLDivElement>(null);
  // The group learns of its choices a moment after they appear. Arrow keys do nothing on one that is focused sooner.
  useEffect(() => {
    const choiceThat = (is: string) => group.current?.querySelector<HTMLElement>(`[role="radio"]${is}`);
    const frame = requestAnimationFrame(() =>
      (choiceThat('[aria-checked="true"]') ?? choiceThat(''))?.focus(),
    );
    return () => cancelAnimationFrame(frame);
  }, []);
  return (
    <RadioGroup
      ref={group}
      className="tamb-onboarding__choices"
      data-layout={layout}
      aria-labelledby={labelledBy}
      value={selectedId}
      onValueChange={(id) => onSelect(id as Id)}
    >
      {choices.map(({ id, label, icon, tone }) => (
        <RadioButton
          key={id}
          value={id}
          data-choice={id}
          style={{ '--tone': `var(--mivren-bg-${tone}-bright)` } as CSSProperties}
        >
          <Icon name={icon} size={layout === 'inline' ? 18 : 24} aria-hidden />
          {say(label)}
        </RadioButton>
      ))}
    </RadioGroup>
  );
}
