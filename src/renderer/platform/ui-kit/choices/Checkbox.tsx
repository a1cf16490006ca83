import { Checkbox as Primitive } from '@base-ui/react/checkbox';
import type { ComponentPropsWithRef } from 'react';
import { choicePicture, useChoiceControl } from './choiceLook.ts';
import { Icon } from '../icon/Icon.tsx';
import { pressMark } from '../buttons/pressable.ts';

interface CheckboxLook {
  size?: 'sm' | 'md' | 'lg';
  /** "primary" takes the accent, "monochrome" the text's colour. */
  variant?: 'primary' | 'monochrome' | 'green';
}

export interface CheckboxProps
  extends CheckboxLook,
    Omit<ComponentPropsWithRef<typeof Primitive.Root>, 'className' | 'render'> {
  className?: string;
}

export function Checkbox({ size = 'md', variant = 'primary', className, disabled, ...props }: CheckboxProps) {
  const control = useChoiceControl('checkbox', { size, variant, disabled, className });
  return (
    <Primitive.Root
      {...props}
      {...control}
      {...pressMark}
      render={(root, state) => (
        <span {...root}>
          <Box size={size} indeterminate={state.indeterminate} />
        </span>
      )}
    />
  );
}

export interface CheckboxVisualProps extends CheckboxLook {
  checked?: boolean;
  disabled?: boolean;
  indeterminate?: boolean;
}

/** The look alone, for a row that takes the press itself. */
export function CheckboxVisual({ size = 'md', variant = 'primary', ...state }: CheckboxVisualProps) {
  return (
    <span {...choicePicture('checkbox', { size, variant, ...state })}>
      <Box size={size} indeterminate={state.indeterminate ?? false} />
    </span>
  );
}

const glyphSizes = { sm: 10, md: 12, lg: 14 };

const Box = ({ size, indeterminate }: { size: 'sm' | 'md' | 'lg'; indeterminate: boolean }) => (
  <span className="ui-checkbox__box" aria-hidden>
    <span className="ui-checkbox__icon">
      <Icon name={indeterminate ? 'minus' : 'check'} size={glyphSizes[size]} />
    </span>
  </span>
);
