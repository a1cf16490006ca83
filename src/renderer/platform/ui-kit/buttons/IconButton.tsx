import { Button as Pressable } from '@base-ui/react/button';
import type { ComponentPropsWithRef, CSSProperties } from 'react';
import {
  type ButtonFrame,
  type ButtonSize,
  type ButtonTone,
  type ButtonVariant,
  buttonAppearance,
} from './buttonAppearance.ts';
import type { RootStyle } from '../styling/composeStyle.ts';
import { useControlDefaults } from '../state/controlDefaults.tsx';
import { type HeldButtonProps, heldButton, withHeldReason } from '../state/held.tsx';
import './IconButton.css';
import { ControlIcon, type IconLike } from '../icon/ControlIcon.tsx';
import type { IconSize } from '../icon/iconLook.ts';
import type { IconVariant } from '../icon/namedIcons.ts';
import { pressMark, pressOnce } from './pressable.ts';
import { type Hue, normalizeTone } from '../styling/tone.ts';

export interface IconButtonLookProps {
  iconVariant?: IconVariant;
  variant?: ButtonVariant;
  rounded?: boolean;
  frame?: ButtonFrame;
  size?: ButtonSize;
  iconSize?: IconSize;
  tone?: ButtonTone;
  className?: string;
  style?: CSSProperties;
  rootStyle?: RootStyle;
  iconStyle?: RootStyle;
  disabled?: boolean;
}

export interface IconButtonProps
  extends IconButtonLookProps,
    HeldButtonProps,
    Omit<ComponentPropsWithRef<'button'>, keyof IconButtonLookProps | 'children'> {
  icon: IconLike;
  indicatorDot?: boolean;
  indicatorDotColor?: Hue;
  badge?: string | number | false;
  badgeColor?: ButtonTone;
}

export function IconButton({
  icon,
  indicatorDot = false,
  indicatorDotColor = 'blue',
  badge = false,
  badgeColor = 'accent',
  heldReason,
  onHeldClick,
  onKeyDown,
  ...props
}: IconButtonProps) {
  const { rootProps, iconProps } = useIconButtonLook(props, indicatorDot);
  const picture = <ControlIcon icon={icon} {...iconProps} />;
  return withHeldReason(
    <Pressable {...rootProps} {...heldButton({ heldReason, onHeldClick })} onKeyDown={pressOnce(onKeyDown)}>
      {badge !== false ? (
        <span className="ui-icon-button__badged" style={badgeWidth(String(badge))}>
          {picture}
          <span className="ui-icon-button__badge" data-tone={normalizeTone(badgeColor)}>
            {badge}
          </span>
        </span>
      ) : (
        picture
      )}
      {indicatorDot && <Dot color={indicatorDotColor} />}
    </Pressable>,
    heldReason,
  );
}

const iconSizes: Record<ButtonSize, IconSize | undefined> = { xs: undefined, sm: 'xs', md: 'sm', lg: 'sm' };

/** Icon buttons and toggles settle their look alike: their own prop, then the container's wish, then the kit's. */
export function useIconButtonLook<P extends IconButtonLookProps>(
  {
    iconVariant,
    variant: ownVariant,
    rounded,
    frame,
    size: ownSize,
    iconSize,
    tone,
    className,
    style,
    rootStyle,
    iconStyle,
    disabled,
    ...attributes
  }: P,
  indicatorDot?: boolean,
) {
  const defaults = useControlDefaults();
  const size = ownSize ?? defaults?.iconButtonSize ?? 'md';
  const variant = ownVariant ?? defaults?.iconButtonVariant ?? 'ghost';
  const appearance = buttonAppearance('ui-icon-button', {
    variant,
    tone: tone ?? defaults?.iconButtonTone ?? (variant === 'primary' ? 'accent' : undefined),
    size,
    frame: frame ?? defaults?.iconButtonFrame ?? 'container',
    rounded,
    indicatorDot,
    defaultsRootStyle: defaults?.iconButtonRootStyle,
    rootStyle,
    className,
    style,
  });
  return {
    rootProps: {
      ...attributes,
      ...pressMark,
      ...appearance,
      disabled: disabled ?? defaults?.disabled ?? false,
    },
    iconProps: {
      variant: iconVariant,
      size: iconSize ?? defaults?.iconButtonIconSize ?? iconSizes[size],
      rootStyle: [defaults?.iconButtonIconStyle, iconStyle],
    },
  };
}

const Dot = ({ color }: { color: Hue }) => (
  <span className="ui-icon-button__dot" style={{ background: `var(--mivren-bg-${color}-bright)` }} />
);

/** The icon gives way to its badge, which widens with each character. */
const badgeWidth = (text: string) =>
  ({ '--badge-more-characters': Math.max(0, text.length - 1) }) as CSSProperties;
