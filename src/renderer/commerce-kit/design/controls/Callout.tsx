import type { ComponentProps, ReactNode } from 'react';
import { classNames } from '../classNames.ts';
import type { IconProps } from '../icons/createIcon.tsx';
import { CheckmarkCircleFillIcon, InfoCircleFillIcon, WarningIcon } from '../icons/icons.ts';

type Tone = 'neutral' | 'danger' | 'warning' | 'success';

const toneIcons: Record<Tone, (props: IconProps) => ReactNode> = {
  neutral: InfoCircleFillIcon,
  danger: WarningIcon,
  warning: WarningIcon,
  success: CheckmarkCircleFillIcon,
};

export interface CalloutProps extends ComponentProps<'div'> {
  /** In place of the tone's own. Null for none. */
  icon?: ReactNode;
  tone?: Tone;
  /** "tint" colours the background as well. */
  variant?: 'default' | 'tint';
}

/** A notice of how things stand, which is read out when it appears. */
export function Callout({
  children,
  className,
  icon,
  tone = 'neutral',
  variant = 'default',
  ...rest
}: CalloutProps) {
  const ToneIcon = toneIcons[tone];
  return (
    <div
      data-slot="zellds-callout"
      role="status"
      aria-live={tone === 'danger' ? 'assertive' : 'polite'}
      className={classNames(
        'zellds-callout',
        `zellds-callout--${tone}`,
        variant === 'tint' && 'zellds-callout--tint',
        className,
      )}
      {...rest}
    >
      {icon !== null && (
        <span aria-hidden className="zellds-callout-icon">
          {icon ?? <ToneIcon />}
        </span>
      )}
      <div data-slot="zellds-callout-body" className="zellds-callout-body">
        {children}
      </div>
    </div>
  );
}

export interface CalloutActionProps extends ComponentProps<'div'> {
  /** Stands below the text where there is little room. */
  stackWhenNarrow?: boolean;
}

export const CalloutAction = ({ className, stackWhenNarrow = false, ...rest }: CalloutActionProps) => (
  <div
    data-slot="zellds-callout-action"
    data-stack-when-narrow={stackWhenNarrow || undefined}
    className={classNames('zellds-callout-action', className)}
    {...rest}
  />
);
