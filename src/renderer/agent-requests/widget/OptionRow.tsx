import { type ComponentProps, type ReactNode, use } from 'react';
import { RUNNING_ICON } from '../../chat/answers/RequestCard.tsx';
import { type Shown, usePressGuard } from '../../../foundation/page/pressGuard.ts';
import { SurfaceContext } from '../../platform/app-kit/surface/surfaceContext.ts';
import { KitKeyCap } from '../../platform/app-kit/text/KitKeyCap.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { keyLabelOf } from './answerParts.ts';
import { text } from './messages.ts';

interface OptionFaceProps {
  index: number;
  label: ReactNode;
  description?: ReactNode;
  isSelected?: boolean;
}

/** The letter that picks the option. It stands out on a card, and is as small as other keys elsewhere. */
export const OptionKey = ({ index, isSelected }: Pick<OptionFaceProps, 'index' | 'isSelected'>) => {
  const isOnCard = use(SurfaceContext) === 'elevated';
  return (
    <KitKeyCap size={isOnCard ? 'lg' : 'sm'} isSelected={isOnCard && isSelected} aria-hidden>
      {keyLabelOf(index)}
    </KitKeyCap>
  );
};

const OptionFace = ({ index, label, description, isSelected }: OptionFaceProps) => (
  <>
    <OptionKey {...{ index, isSelected }} />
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
  const say = useTranslate();
  const isOnCard = use(SurfaceContext) === 'elevated';
  const { ref, accepts } = usePressGuard(shown);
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
      {isSelected && !isOnCard && (
        <Icon name="check" className="tamb-widget__check" title={say(text.selected)} />
      )}
    </button>
  );
}
