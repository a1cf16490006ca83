import { Checkbox as Primitive } from '@base-ui/react/checkbox';
import type { ReactNode, Ref } from 'react';
import { classNames } from '../classNames.ts';
import { Checkmark } from '../icons/Checkmark.tsx';
import { Text } from '../Text.tsx';

export interface CheckboxProps extends Omit<Primitive.Root.Props, 'className' | 'color'> {
  className?: string;
  color?: 'primary' | 'secondary' | 'success';
  error?: boolean;
  label?: ReactNode;
  size?: 'sm' | 'md' | 'lg';
  ref?: Ref<HTMLElement>;
}

export function Checkbox({
  className,
  color = 'primary',
  error = false,
  label,
  size = 'md',
  ...rest
}: CheckboxProps) {
  const box = (
    <Primitive.Root
      aria-invalid={error || undefined}
      className={classNames(
        'zellds-checkbox',
        `zellds-checkbox--${size}`,
        `zellds-checkbox--${color}`,
        error && 'zellds-checkbox--error',
        className,
      )}
      {...rest}
    >
      <Primitive.Indicator className="zellds-checkbox-fill" />
      <Primitive.Indicator className="zellds-checkbox-mark" render={<Checkmark aria-hidden />} />
    </Primitive.Root>
  );
  if (label === undefined) return box;
  return (
    <label className="zellds-checkbox-label">
      {box}
      <Text as="span">{label}</Text>
    </label>
  );
}
