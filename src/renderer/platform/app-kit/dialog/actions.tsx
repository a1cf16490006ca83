import { createContext, type ReactNode, useContext } from 'react';
import { composeStyle, type RootStyle } from '../../ui-kit/styling/composeStyle.ts';
import { useBothRefs } from '../../ui-kit/state/bothRefs.ts';
import { Button, type ButtonProps } from '../../ui-kit/buttons/Button.tsx';
import './actions.css';
import { DialogLayoutContext, InitialFocusContext, layoutMarks } from './dialogLayout.ts';

const IsResponsive = createContext(false);

export interface KitDialogActionsProps {
  children: ReactNode;
  style?: RootStyle;
  /** "responsive-stack" stacks the actions where they don't fit side by side. */
  layout?: 'horizontal' | 'responsive-stack';
}

export function KitDialogActions({ children, style, layout = 'horizontal' }: KitDialogActionsProps) {
  const isResponsive = layout === 'responsive-stack';
  const marks = layoutMarks(useContext(DialogLayoutContext));
  return (
    <footer
      {...composeStyle({ rootClass: 'tamb-dialog__actions', styles: style })}
      {...marks}
      data-layout={layout}
    >
      <IsResponsive value={isResponsive}>
        {isResponsive ? <div className="tamb-dialog__stack">{children}</div> : children}
      </IsResponsive>
    </footer>
  );
}

/** Pushes later actions to the end. */
export const KitDialogActionsSpacer = () => (
  <span className="tamb-dialog__spacer" data-stacks={useContext(IsResponsive) || undefined} aria-hidden />
);

export interface KitDialogActionProps extends Omit<ButtonProps, 'size' | 'tone'> {
  destructive?: boolean;
}

export function KitDialogAction({
  variant = 'secondary',
  destructive = false,
  disabled,
  isPending,
  ref,
  ...props
}: KitDialogActionProps) {
  const isResponsive = useContext(IsResponsive);
  const initialFocus = useContext(InitialFocusContext);
  const isTarget = variant === 'primary' && !disabled && !isPending;
  return (
    <Button
      {...props}
      {...{ variant, disabled, isPending }}
      ref={useBothRefs(isTarget ? initialFocus : null, ref)}
      size="md"
      tone={destructive ? 'danger' : 'neutral'}
      data-stacks={isResponsive || undefined}
    />
  );
}
