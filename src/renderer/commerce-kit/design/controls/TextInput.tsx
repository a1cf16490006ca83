import { type ComponentProps, type ReactNode, useRef } from 'react';
import { classNames } from '../classNames.ts';
import { useMergedRefs } from '../mergeRefs.ts';
import { comboboxFieldVariants, type FieldLook } from './fieldLook.ts';
import { InputTrailing } from './inputTrailing.tsx';

export interface TextInputProps extends FieldLook, Omit<ComponentProps<'input'>, 'size'> {
  /** Before the text, such as a currency's symbol. */
  leading?: ReactNode;
  trailing?: ReactNode;
  /** Offers to empty the field. It has to be a controlled one. */
  clearable?: boolean;
}

export function TextInput(props: TextInputProps) {
  const { leading, trailing, clearable = false, className, style, ref, ...others } = props;
  const { variant, size, focusEffect, error = false, pill, ...input } = others;
  const inputRef = useRef<HTMLInputElement>(null);
  return (
    <span
      className={classNames(comboboxFieldVariants({ variant, size, focusEffect, error, pill }), className)}
      style={style}
    >
      {leading}
      <input type="text" aria-invalid={error || undefined} {...input} ref={useMergedRefs(inputRef, ref)} />
      <InputTrailing
        inputRef={inputRef}
        showsClearButton={clearable && Boolean(input.value) && !input.disabled}
        trailing={trailing}
      />
    </span>
  );
}
