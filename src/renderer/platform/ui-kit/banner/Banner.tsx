import type { ComponentPropsWithRef, ReactNode } from 'react';
import type { IconLike } from '../icon/ControlIcon.tsx';
import { normalizeTone, type ToneName } from '../styling/tone.ts';
import '../styling/tones.css';
import { BannerLayout, type BannerSize } from './layout.tsx';
import {
  BannerActions,
  BannerContent,
  BannerDescription,
  BannerDismiss,
  BannerLeading,
  BannerLeadingIcon,
  BannerTitle,
} from './parts.tsx';

export interface BannerProps extends Omit<ComponentPropsWithRef<'div'>, 'title' | 'role'> {
  variant?: 'secondary' | 'outline';
  tone?: ToneName;
  size?: BannerSize;
  /** How a screen reader announces it, if at all. */
  role?: 'status' | 'alert' | 'none';
  leadingIcon?: IconLike;
  /** A picture in place of the icon. */
  leading?: ReactNode | ((size: BannerSize) => ReactNode);
  leadingAlign?: 'first-line' | 'center';
  title?: ReactNode;
  actions?: ReactNode;
  stackWhenNarrow?: boolean;
  actionsBelow?: boolean;
  onDismiss?: () => void;
  dismissLabel?: string;
  'data-component'?: string;
}

export function Banner({
  variant = 'secondary',
  tone = 'secondary',
  size = 'md',
  role = 'status',
  leadingIcon,
  leading,
  leadingAlign = 'first-line',
  title,
  children,
  actions,
  onDismiss,
  dismissLabel,
  ...layout
}: BannerProps) {
  const mark = typeof leading === 'function' ? leading(size) : leading;
  return (
    <BannerLayout
      {...layout}
      component="banner"
      rootComponent={layout['data-component']}
      role={role === 'none' ? undefined : role}
      size={size}
      data-variant={variant}
      data-tone={normalizeTone(tone)}
      alignRails
      inlineActions
      monochromePrimary={false}
    >
      {leadingIcon && <BannerLeadingIcon icon={leadingIcon} part="Banner.LeadingIcon" />}
      {!leadingIcon && mark != null && typeof mark !== 'boolean' && (
        <BannerLeading mark centered={leadingAlign === 'center'} part="Banner.Leading">
          {mark}
        </BannerLeading>
      )}
      <BannerContent part="Banner.Content">
        {title && <BannerTitle part="Banner.Title">{title}</BannerTitle>}
        {children && <BannerDescription part="Banner.Description">{children}</BannerDescription>}
      </BannerContent>
      {actions && <BannerActions part="Banner.Actions">{actions}</BannerActions>}
      {onDismiss && <BannerDismiss label={dismissLabel} onDismiss={onDismiss} part="Banner.Dismiss" />}
    </BannerLayout>
  );
}
