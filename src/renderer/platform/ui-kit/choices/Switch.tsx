import { Switch as Primitive } from '@base-ui/react/switch';
import type { ComponentPropsWithRef } from 'react';
import { choicePicture, useChoiceControl } from './choiceLook.ts';
import { type HeldProps, heldMarks, withHeldReason } from '../state/held.tsx';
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

export const Switch = (props: SwitchProps) => withHeldReason(props, <BareSwitch {...props} />);

function BareSwitch({
  size = 'md',
  variant = 'green',
  className,
  disabled,
  heldReason,
  ...props
}: SwitchProps) {
  const control = useChoiceControl('switch', { size, variant, disabled, className });
  return (
    <Primitive.Root {...props} {...control} {...(heldReason && { ...heldMarks(heldReason), readOnly: true })}>
      <span className="ui-switch__track" aria-hidden>
        <Primitive.Thumb className="ui-switch__thumb" />
      </span>
    </Primitive.Root>
  );
}

export interface SwitchVisualProps extends SwitchLook {
  checked?: boolean;
  disabled?: boolean;
}

/** The look alone, for a row that takes the press itself. */
export function SwitchVisual({ size = 'md', variant = 'green', ...state }: SwitchVisualProps) {
  return (
    <span {...choicePicture('switch', { size, variant, ...state })}>
      <span className="ui-switch__track">
        <span className="ui-switch__thumb" />
      </span>
    </span>
  );
}
