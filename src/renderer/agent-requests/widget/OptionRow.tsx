import type { ComponentProps, ReactNode } from 'react';
import { RUNNING_ICON } from '../../chat/answers/RequestCard.tsx';
import { type Shown, useStillness } from '../../../foundation/page/stillness.ts';
import { KitKeyCap } from '../../platform/app-kit/text/KitKeyCap.tsx';
import { keyLabelOf } from './answerParts.ts';

interface OptionFaceProps {
  index: number;
  label: ReactNode;
  description?: ReactNode;
  isSelected?: boolean;
}

const OptionFace = ({ index, label, description, isSelected }: OptionFaceProps) => (
  <>
    <KitKeyCap size="lg" isSelected={isSelected} aria-hidden>
      {keyLabelOf(index)}
    </KitKeyCap>
    <span className="tamb-widget__words">
      <bdi>{label}</bdi>{' '}
      {description && (
        <small>
          <bdi>{description}</bdi>
        </small>
      )}
    </span>
  </>
);

export const OptionRow = (face: OptionFaceProps) => (
  <div className="tamb-widget__row">
    <OptionFace {...face} />
  </div>
);

interface OptionButtonProps extends OptionFaceProps, Omit<ComponentProps<'button'>, 'ref' | 'onClick'> {
  shown: Shown;
  isRunning: boolean;
  onChoose(): void;
}

export function OptionButton({
  index,
  label,
  description,
  isSelected,
  shown,
  isRunning,
  onChoose,
  ...button
}: OptionButtonProps) {
  const { ref, accepts } = useStillness(shown);
  return (
    <button
      {...button}
      ref={ref}
      type="button"
      className="tamb-widget__row"
      aria-busy={isRunning || undefined}
      aria-keyshortcuts={index < 26 ? keyLabelOf(index) : undefined}
      onClick={(event) => accepts(event) && onChoose()}
    >
      <OptionFace {...{ index, label, description, isSelected }} />
      {isRunning && <span className="tamb-widget__running">{RUNNING_ICON}</span>}
    </button>
  );
}
