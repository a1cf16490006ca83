import { Switch as Primitive } from '@base-ui/react/switch';
import type { ComponentPropsWithRef } from 'react';
import './Checkbox.css';
import { choiceMarks } from './choiceMarks.ts';
import { useControlDefaults } from './controlDefaults.tsx';
import { type HeldProps, heldMarks, withHeldReason } from './held.tsx';
import './Switch.css';

interface SwitchLook {
  size?: 'sm' | 'md' | 'lg';
  /** The colour of a switch that is on; "primary" and "secondary" are those of text. */
  variant?: 'green' | 'accent' | 'primary' | 'secondary';
}

export interface SwitchProps
  extends SwitchLook,
    HeldProps,
    Omit<ComponentPropsWithRef<typeof Primitive.Root>, 'className' | 'render'> {
  className?: string;
}

export function Switch({
  size = 'md',
  variant = 'green',
  className,
  disabled,
  heldReason,
  ...props
}: SwitchProps) {
  const defaults = useControlDefaults();
  return withHeldReason(
    <Primitive.Root
      {...props}
      {...(heldReason && { ...heldMarks(heldReason), readOnly: true })}
      disabled={disabled ?? defaults?.disabled}
      data-component="switch"
      data-size={size}
      data-variant={variant}
      className={className ? `ui-switch ${className}` : 'ui-switch'}
    >
      <span className="ui-switch__track" aria-hidden>
        <Primitive.Thumb className="ui-switch__thumb" />
      </span>
    </Primitive.Root>,
    heldReason,
  );
}

export interface SwitchVisualProps extends SwitchLook {
  checked?: boolean;
  disabled?: boolean;
}

/** The look alone, for a row that takes the press itself. */
export function SwitchVisual({ size = 'md', variant = 'green', ...state }: SwitchVisualProps) {
  return (
    <span
      className="ui-switch"
      {...choiceMarks('switch', { size, variant, ...state })}
      data-visual=""
      aria-hidden
    >
      <span className="ui-switch__track">
        <span className="ui-switch__thumb" />
      </span>
    </span>
  );
}
