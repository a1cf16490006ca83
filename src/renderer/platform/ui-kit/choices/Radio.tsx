import { Radio as Primitive } from '@base-ui/react/radio';
import { RadioGroup } from '@base-ui/react/radio-group';
import type { ComponentPropsWithRef } from 'react';
import { choicePicture, useChoiceControl } from './choiceLook.ts';
import { pressMark } from '../buttons/pressable.ts';
import './Radio.css';

interface RadioLook {
  size?: 'sm' | 'md' | 'lg';
  variant?: 'primary' | 'monochrome' | 'green';
}

export interface RadioProps
  extends RadioLook,
    Omit<ComponentPropsWithRef<typeof Primitive.Root>, 'className' | 'render'> {
  className?: string;
}

export { RadioGroup };

/** One choice of a radio group. */
export function Radio({ size = 'md', variant = 'primary', className, disabled, ...props }: RadioProps) {
  const control = useChoiceControl('radio', { size, variant, disabled, className });
  return (
    <Primitive.Root {...props} {...control} {...pressMark}>
      <span className="ui-radio__ring" aria-hidden />
    </Primitive.Root>
  );
}

/** A choice with a look of its own, such as a card. It looks like a button, so Enter presses it too. */
export const RadioButton = (
  props: Omit<ComponentPropsWithRef<typeof Primitive.Root>, 'render' | 'onKeyDown'>,
) => (
  <Primitive.Root
    {...props}
    {...pressMark}
    nativeButton
    render={<button type="button" />}
    onKeyDown={({ key, currentTarget }) => key === 'Enter' && currentTarget.click()}
  />
);

export interface RadioVisualProps extends RadioLook {
  checked?: boolean;
  disabled?: boolean;
}

/** The look alone, for a row that takes the press itself. */
export function RadioVisual({ size = 'md', variant = 'primary', ...state }: RadioVisualProps) {
  return (
    <span {...choicePicture('radio', { size, variant, ...state })}>
      <span className="ui-radio__ring" />
    </span>
  );
}
