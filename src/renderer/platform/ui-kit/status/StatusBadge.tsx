import { useRender } from '@base-ui/react/use-render';
import type { ComponentPropsWithRef, ReactElement } from 'react';
import { composeStyle, type RootStyle } from '../styling/composeStyle.ts';
import { ControlIcon, type IconLike } from '../icon/ControlIcon.tsx';
import './StatusBadge.css';
import { normalizeTone, type ToneName } from '../styling/tone.ts';
import '../styling/tones.css';

export interface StatusBadgeProps extends ComponentPropsWithRef<'span'> {
  variant?: 'secondary' | 'primary' | 'outline';
  tone?: ToneName;
  size?: 'sm' | 'md';
  rounded?: boolean;
  leadingIcon?: IconLike;
  rootStyle?: RootStyle;
  /** Stands in for the span, such as a link. */
  render?: ReactElement;
}

export function StatusBadge({
  variant = 'secondary',
  tone,
  size = 'md',
  rounded = false,
  leadingIcon,
  rootStyle,
  render,
  className,
  style,
  children,
  ...attributes
}: StatusBadgeProps) {
  return useRender({
    render,
    defaultTagName: 'span',
    props: {
      ...attributes,
      ...composeStyle({ rootClass: 'ui-status-badge', styles: rootStyle, className, style }),
      'data-variant': variant,
      'data-tone': normalizeTone(tone),
      'data-size': size,
      'data-rounded': rounded || undefined,
      children: (
        <>
          {leadingIcon && <ControlIcon icon={leadingIcon} size="sm" />}
          {children}
        </>
      ),
    },
  });
}
