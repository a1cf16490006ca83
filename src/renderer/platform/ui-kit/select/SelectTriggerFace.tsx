import type { ComponentPropsWithRef, CSSProperties, ReactNode } from 'react';
import { composeStyle, type RootStyle } from '../styling/composeStyle.ts';
import { useControlDefaults } from '../state/controlDefaults.tsx';
import { ControlIcon, type IconLike } from '../icon/ControlIcon.tsx';
import { pressMark } from '../buttons/pressable.ts';
import './Select.css';

export interface SelectLook {
  variant?: 'secondary' | 'outline' | 'ghost';
  size?: 'sm' | 'md' | 'lg';
  shape?: 'rounded' | 'pill';
  /** With "content", the box hugs what the trigger shows. */
  frame?: 'container' | 'content';
  /** As wide as its content, not as its container. */
  hug?: boolean;
  hideChevron?: boolean;
  leading?: IconLike;
  trailing?: ReactNode;
  /** Shown while nothing is chosen. */
  placeholder?: ReactNode;
  labelStyle?: CSSProperties;
  rootStyle?: RootStyle;
}

export interface SelectTriggerFaceProps
  extends SelectLook,
    Omit<ComponentPropsWithRef<'button'>, keyof SelectLook> {}

/** The button that shows what is chosen. */
export function SelectTriggerFace({
  variant = 'secondary',
  size = 'md',
  shape = 'rounded',
  frame = 'container',
  hug = true,
  hideChevron = false,
  leading,
  trailing,
  placeholder,
  labelStyle,
  rootStyle,
  className,
  style,
  disabled,
  children,
  ...attributes
}: SelectTriggerFaceProps) {
  const defaults = useControlDefaults();
  return (
    <button
      type="button"
      {...attributes}
      {...pressMark}
      {...composeStyle({ rootClass: 'ui-select-trigger', styles: rootStyle, className, style })}
      disabled={disabled ?? defaults?.disabled}
      data-variant={variant}
      data-size={size}
      data-shape={shape}
      data-frame={frame}
      data-hug={hug ? '' : undefined}
    >
      {leading && <ControlIcon icon={leading} size="sm" />}
      <span
        className="ui-select-trigger__label"
        style={labelStyle}
        data-placeholder={children ? undefined : ''}
      >
        {children ?? placeholder}
      </span>
      {trailing}
      {!hideChevron && <ControlIcon icon="chevron-down" size="xs" />}
    </button>
  );
}
