import { useRender } from '@base-ui/react/use-render';
import type { ComponentProps } from 'react';
import { classNames } from './classNames.ts';
import { nativeDisabledProps } from './disabledProps.ts';
import { Spinner } from './Spinner.tsx';

export interface ButtonLook {
  variant?: 'primary' | 'secondary' | 'ghost' | 'destructive';
  size?: 'sm' | 'md' | 'lg';
  fullWidth?: boolean;
  /** A round button around one icon. */
  iconOnly?: boolean;
}

/** For another element that looks like a button. */
export const buttonVariants = ({
  variant = 'secondary',
  size = 'md',
  fullWidth,
  iconOnly,
}: ButtonLook = {}) =>
  classNames(
    'zellds-button',
    `zellds-button--${variant}`,
    `zellds-button--${size}`,
    fullWidth && 'zellds-button--full',
    iconOnly && 'zellds-button--icon',
  );

export interface ButtonProps extends ButtonLook, ComponentProps<'button'> {
  /** Shows that the press is being worked on. The button keeps the focus, and takes no other press. */
  loading?: boolean;
  /** Draws the button as another element. */
  render?: useRender.RenderProp;
}

export function Button({
  variant,
  size,
  fullWidth,
  iconOnly,
  loading = false,
  disabled = false,
  type = 'button',
  render,
  className,
  ref,
  children,
  ...rest
}: ButtonProps) {
  return useRender({
    defaultTagName: 'button',
    render,
    ref,
    props: {
      'data-slot': 'zellds-button',
      ...(!render && { type }),
      className: classNames(buttonVariants({ variant, size, fullWidth, iconOnly }), className),
      ...rest,
      // Another element, such as a link, knows nothing of being disabled.
      ...nativeDisabledProps(disabled || loading, loading || render !== undefined),
      ...(loading && { 'aria-busy': true }),
      children: (
        <>
          {loading && <Spinner />}
          {!(loading && iconOnly) && children}
        </>
      ),
    },
  });
}
