import type { IconLike } from '../icon/ControlIcon.tsx';
import type { RootStyle } from '../styling/composeStyle.ts';
import { type FieldInputProps, type FieldSize, InputGroup } from './InputGroup.tsx';

export interface TextInputProps extends Omit<FieldInputProps, 'mono' | 'rootStyle'> {
  /** Class of the box around the input. */
  className?: string;
  variant?: 'default' | 'unfilled';
  size?: FieldSize;
  startIcon?: IconLike;
  endIcon?: IconLike;
  inputGroupRootStyle?: RootStyle;
}

export function TextInput({
  className,
  variant,
  size,
  disabled,
  startIcon,
  endIcon,
  inputGroupRootStyle,
  ...input
}: TextInputProps) {
  return (
    <InputGroup.Root
      className={className}
      variant={variant}
      size={size}
      disabled={disabled}
      rootStyle={inputGroupRootStyle}
    >
      {startIcon && <InputGroup.Icon icon={startIcon} />}
      <InputGroup.Input {...input} />
      {endIcon && <InputGroup.Icon icon={endIcon} />}
    </InputGroup.Root>
  );
}
