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
import { ProgressRingGlyph } from '../status/ProgressRing.tsx';
import { pressMark } from './pressable.ts';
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
  /** For a button that shows or hides something: whether it is there. */
  isSelected?: boolean;
  /** What the button started is still going on: it shows so, and ignores presses. */
  isPending?: boolean;
  /** As high as the capitals beside it, for buttons that stand in a line of text. */
  iconCapTrim?: boolean;
  indicatorDot?: boolean;
  indicatorDotColor?: Hue;
  badge?: string | number | false;
  badgeColor?: ButtonTone;
}

export const IconButton = (props: IconButtonProps) => withHeldReason(props, <BareIconButton {...props} />);

function BareIconButton({
  icon,
  isSelected,
  isPending = false,
  iconCapTrim = false,
  indicatorDot = false,
  indicatorDotColor = 'blue',
  badge = false,
  badgeColor = 'accent',
  heldReason,
  onHeldClick,
  onClick,
  ...props
}: IconButtonProps) {
  const frame = iconCapTrim ? 'content' : props.frame;
  const { rootProps, iconProps } = useIconButtonLook({ ...props, frame }, indicatorDot);
  const ring = <ProgressRingGlyph indeterminate size={props.iconSize ?? 'xs'} />;
  const picture = <ControlIcon icon={isPending ? ring : icon} {...iconProps} />;
  return (
    <Pressable
      aria-pressed={isSelected}
      aria-busy={isPending || undefined}
      aria-disabled={isPending || undefined}
      data-cap-trim={iconCapTrim || undefined}
      {...rootProps}
      onClick={isPending ? undefined : onClick}
      {...heldButton({ heldReason, onHeldClick })}
    >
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
    </Pressable>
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
