import type { ComponentProps } from 'react';
import { classNames } from './classNames.ts';

export interface SpinnerProps extends Omit<ComponentProps<'svg'>, 'color'> {
  /** "inherit" is the colour of the text around it. */
  color?: 'inherit' | 'primary' | 'secondary';
  size?: 'sm' | 'md' | 'lg';
}

export const Spinner = ({ color = 'inherit', size = 'sm', className, ...rest }: SpinnerProps) => (
  <svg
    aria-hidden
    fill="none"
    viewBox="0 0 24 24"
    className={classNames('zellds-spinner', `zellds-spinner--${size}`, `zellds-spinner--${color}`, className)}
    {...rest}
  >
    <circle cx={12} cy={12} r={10} stroke="currentColor" strokeWidth={4} opacity={0.25} />
    <path d="M0 12A12 12 0 0 1 12 0V4A8 8 0 0 0 4 12z" fill="currentColor" opacity={0.75} />
  </svg>
);
