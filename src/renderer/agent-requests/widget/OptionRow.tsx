import type { ComponentProps } from 'react';
import { RUNNING_ICON } from '../../chat/answers/RequestCard.tsx';
import { KitKeyCap } from '../../platform/app-kit/text/KitKeyCap.tsx';
import { keyLabelOf } from './answerParts.ts';

interface OptionFaceProps {
  index: number;
  label: string;
  description?: string;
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

export const OptionButton = ({
  index,
  label,
  description,
  isSelected,
  isRunning,
  ...button
}: OptionFaceProps & { isRunning: boolean } & ComponentProps<'button'>) => (
  <button
    {...button}
    type="button"
    className="tamb-widget__row"
    aria-busy={isRunning || undefined}
    aria-keyshortcuts={index < 26 ? keyLabelOf(index) : undefined}
  >
    <OptionFace {...{ index, label, description, isSelected }} />
    {isRunning && <span className="tamb-widget__running">{RUNNING_ICON}</span>}
  </button>
);
