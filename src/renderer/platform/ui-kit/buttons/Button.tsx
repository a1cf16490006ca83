import { Button as Pressable } from '@base-ui/react/button';
import type { ComponentPropsWithRef, CSSProperties, ReactNode } from 'react';
import './Button.css';
import {
  type ButtonFrame,
  type ButtonSize,
  type ButtonTone,
  type ButtonVariant,
  buttonAppearance,
} from './buttonAppearance.ts';
import type { RootStyle } from '../styling/composeStyle.ts';
import { useControlDefaults } from '../state/controlDefaults.tsx';
import type { PrimitiveKeyDown } from '../search-menu/inputKeys.ts';
import { type HeldButtonProps, heldButton, withHeldReason } from '../state/held.tsx';
import { ControlIcon, type IconLike } from '../icon/ControlIcon.tsx';
import type { IconSize } from '../icon/iconLook.ts';
import type { IconVariant } from '../icon/namedIcons.ts';
import { ProgressRing } from '../status/ProgressRing.tsx';
import { pressMark } from './pressable.ts';

export interface ButtonProps extends ComponentPropsWithRef<'button'>, HeldButtonProps {
  variant?: ButtonVariant;
  tone?: ButtonTone;
  size?: ButtonSize;
  frame?: ButtonFrame;
  rounded?: boolean;
  fullWidth?: boolean;
  leadingIcon?: IconLike;
  trailingIcon?: IconLike;
  iconVariant?: IconVariant;
  iconSize?: IconSize;
  /** What the button started is still going on: it shows so, keeps the focus and its width, and ignores presses. */
  isPending?: boolean;
  /** What is going on, such as "Sending". Without it the ring stands alone and the label keeps its meaning. */
  pendingLabel?: ReactNode;
  className?: string;
  style?: CSSProperties;
  rootStyle?: RootStyle;
}

const iconSizes: Record<ButtonSize, IconSize> = { xs: '2xs', sm: 'xs', md: 'sm', lg: 'sm' };

/** The arrow of a menu or a fold is as small and quiet as a select's. */
const arrowLook = (icon: IconLike, variant: ButtonVariant, isDisabled: boolean) =>
  (icon === 'chevron-down' || icon === 'chevron-up') && {
    size: 'xs' as const,
    rootStyle: variant === 'primary' || isDisabled ? {} : { color: 'var(--mivren-icon-tertiary)' },
  };

/** The primitive would keep every key from the window, also Escape, shortcuts and what is typed for the prompt. */
const passKeyOn = (event: PrimitiveKeyDown<HTMLButtonElement>) => {
  if (event.key !== 'Enter' && event.key !== ' ') event.preventBaseUIHandler();
};
const pendingElement = <button onKeyDown={passKeyOn} />;

export const Button = (props: ButtonProps) => withHeldReason(props, <BareButton {...props} />);

function BareButton({
  variant: ownVariant,
  tone,
  size: ownSize,
  frame,
  rounded,
  fullWidth,
  leadingIcon,
  trailingIcon,
  iconVariant,
  iconSize,
  isPending = false,
  pendingLabel,
  className,
  style,
  rootStyle,
  disabled,
  heldReason,
  onHeldClick,
  children,
  ...attributes
}: ButtonProps) {
  const defaults = useControlDefaults();
  const variant = ownVariant ?? defaults?.buttonVariant ?? 'secondary';
  const size = ownSize ?? defaults?.buttonSize ?? 'md';
  const primaryTone = variant === 'primary' ? defaults?.buttonPrimaryTone : undefined;
  const iconProps = { variant: iconVariant, size: iconSize ?? defaults?.buttonIconSize ?? iconSizes[size] };
  const isDisabled = isPending || (disabled ?? defaults?.disabled ?? false);
  return (
    <Pressable
      {...attributes}
      {...heldButton({ heldReason, onHeldClick })}
      {...pressMark}
      {...buttonAppearance('ui-button', {
        variant,
        tone: tone ?? primaryTone ?? defaults?.buttonTone,
        size,
        frame: frame ?? defaults?.buttonFrame ?? 'container',
        rounded: rounded ?? defaults?.buttonRounded,
        defaultsRootStyle: defaults?.buttonRootStyle,
        rootStyle,
        className,
        style,
      })}
      data-full-width={(fullWidth ?? defaults?.buttonFullWidth) ? '' : undefined}
      disabled={isDisabled}
      focusableWhenDisabled={isPending}
      render={isPending ? pendingElement : undefined}
      aria-busy={isPending || undefined}
    >
      <span className="ui-button__content" aria-hidden={isPending && pendingLabel ? true : undefined}>
        {leadingIcon && <ControlIcon icon={leadingIcon} {...iconProps} />}
        {children}
        {trailingIcon && (
          <ControlIcon icon={trailingIcon} {...iconProps} {...arrowLook(trailingIcon, variant, isDisabled)} />
        )}
      </span>
      {isPending && (
        <span className="ui-button__pending">
          <ProgressRing decorative indeterminate size={12} />
          {pendingLabel}
        </span>
      )}
    </Pressable>
  );
}
