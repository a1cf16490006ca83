import type { ReactElement } from 'react';
import { useTranslate } from '../../messages/useTranslate.ts';
import { Button, type ButtonProps } from '../../ui-kit/buttons/Button.tsx';
import type { ButtonVariant } from '../../ui-kit/buttons/buttonAppearance.ts';
import type { IconLike } from '../../ui-kit/icon/ControlIcon.tsx';
import { IconButton, type IconButtonProps } from '../../ui-kit/buttons/IconButton.tsx';
import { ProgressRingGlyph } from '../../ui-kit/status/ProgressRing.tsx';
import { ToggleIconButton, type ToggleIconButtonProps } from '../../ui-kit/buttons/ToggleIconButton.tsx';
import type { ToneName } from '../../ui-kit/styling/tone.ts';
import './buttons.css';
import { text } from '../messages.ts';

/** Of a group of actions: the main one, the others, and the way out. */
export type KitButtonVariant = 'tertiary' | ButtonVariant;

const lookOf = (variant: KitButtonVariant | undefined): ButtonVariant | undefined =>
  variant === 'tertiary' ? 'ghost' : variant;

export interface KitButtonProps extends Omit<ButtonProps, 'variant' | 'tone' | 'isPending' | 'rounded'> {
  variant?: KitButtonVariant;
  /** What the action means for the user. */
  sentiment?: ToneName;
  shape?: 'rounded' | 'pill';
  /** What the button started is still going on. */
  pending?: boolean;
}

export const KitButton = ({ variant, sentiment, shape, pending, ...props }: KitButtonProps) => (
  <Button
    {...props}
    variant={lookOf(variant)}
    tone={sentiment}
    isPending={pending}
    rounded={shape && shape === 'pill'}
  />
);

export const KitPillButton = (props: Omit<KitButtonProps, 'shape'>) => <KitButton {...props} shape="pill" />;

export interface KitAddButtonProps {
  /** What is added. */
  name: string;
  onAdd: () => void;
  autoFocus?: boolean;
  disabled?: boolean;
}

export function KitAddButton({ name, onAdd, ...props }: KitAddButtonProps) {
  const say = useTranslate();
  return (
    <KitButton
      {...props}
      size="sm"
      leadingIcon="plus"
      aria-label={say(text.addNamed, { name })}
      onClick={onAdd}
    >
      {say(text.add)}
    </KitButton>
  );
}

interface KitIconButtonLook {
  variant?: KitButtonVariant;
  sentiment?: ToneName;
  shape?: 'rounded' | 'circle';
}

export interface KitIconButtonProps
  extends KitIconButtonLook,
    Omit<IconButtonProps, 'variant' | 'tone' | 'rounded'> {
  /** For a button that shows or hides something: whether it is there. */
  isSelected?: boolean;
  pending?: boolean;
  /** As high as the capitals beside it, for buttons that stand in a line of text. */
  iconCapTrim?: boolean;
}

export function KitIconButton({
  isSelected,
  pending = false,
  iconCapTrim = false,
  icon,
  frame,
  onClick,
  ...props
}: KitIconButtonProps): ReactElement {
  const ring: IconLike = <ProgressRingGlyph indeterminate size={props.iconSize ?? 'xs'} />;
  return (
    <IconButton
      aria-pressed={isSelected}
      aria-busy={pending || undefined}
      aria-disabled={pending || undefined}
      data-cap-trim={iconCapTrim || undefined}
      {...kitLook(props)}
      icon={pending ? ring : icon}
      frame={iconCapTrim ? 'content' : frame}
      onClick={pending ? undefined : onClick}
    />
  );
}

export interface KitToggleIconButtonProps
  extends KitIconButtonLook,
    Omit<ToggleIconButtonProps, 'variant' | 'tone' | 'rounded'> {}

export const KitToggleIconButton = (props: KitToggleIconButtonProps) => (
  <ToggleIconButton {...kitLook(props)} />
);

const kitLook = <P extends KitIconButtonLook>({ variant, sentiment, shape, ...props }: P) => ({
  ...props,
  variant: lookOf(variant),
  tone: sentiment,
  rounded: shape && shape === 'circle',
});

export interface KitRoundIconButtonProps extends Omit<KitIconButtonProps, 'size' | 'shape'> {
  size?: 'default' | 'compact';
}

/** Floats over what it moves or closes. */
export const KitRoundIconButton = ({ size = 'default', ...props }: KitRoundIconButtonProps) => (
  <KitIconButton
    variant="elevated"
    iconSize="lg"
    {...props}
    shape="circle"
    size={size === 'compact' ? 'md' : 'lg'}
    data-circle={size}
  />
);
