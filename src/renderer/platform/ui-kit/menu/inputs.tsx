import { Menu as Primitive } from '@base-ui/react/menu';
import {
  type ComponentPropsWithRef,
  type ReactNode,
  type SyntheticEvent,
  useContext,
  useEffect,
  useImperativeHandle,
  useRef,
} from 'react';
import { isComposingKey } from '../../input/composingKey.ts';
import { useTranslate } from '../../messages/useTranslate.ts';
import { InputGroup } from '../fields/InputGroup.tsx';
import { Icon } from '../icon/Icon.tsx';
import { InputRow } from './InputRow.tsx';
import { handleInputKey } from './inputKeys.ts';
import { text } from './messages.ts';
import { SubmenuContext } from './submenuContext.ts';
import { useInputFocus } from './useInputFocus.ts';

type FieldProps = Pick<
  ComponentPropsWithRef<'input'>,
  | 'value'
  | 'defaultValue'
  | 'placeholder'
  | 'aria-label'
  | 'aria-invalid'
  | 'autoFocus'
  | 'inputMode'
  | 'type'
  | 'disabled'
  | 'ref'
>;

export interface MenuInputProps extends FieldProps {
  onChange?: (text: string) => void;
  onSubmit?: (text: string) => void;
  leading?: ReactNode;
  trailing?: ReactNode;
}

/** A press on the field is neither one on a row nor one outside of the menu. */
const keepPress = (event: SyntheticEvent) => event.stopPropagation();

/** A field among the rows of a menu. */
export function MenuInput({
  onChange,
  onSubmit,
  leading,
  trailing,
  placeholder,
  'aria-label': label,
  autoFocus = false,
  type = 'text',
  ref,
  ...props
}: MenuInputProps) {
  const say = useTranslate();
  const field = useRef<HTMLInputElement>(null);
  useImperativeHandle(ref, () => field.current!);
  useInputFocus(field);
  useEffect(() => {
    if (autoFocus) field.current?.focus({ preventScroll: true });
  }, [autoFocus]);
  return (
    <div data-component="menu-input">
      <InputRow scope="menu-input" leading={leading} trailing={trailing}>
        <InputGroup.Input
          {...props}
          ref={field}
          type={type}
          placeholder={placeholder}
          aria-label={label ?? placeholder ?? say(text.menuInput)}
          autoComplete="off"
          onChange={(event) => onChange?.(event.target.value)}
          onKeyDown={(event) => {
            if (!isComposingKey(event.nativeEvent)) handleInputKey(event, onSubmit);
          }}
          onClick={keepPress}
          onPointerDown={keepPress}
        />
      </InputRow>
    </div>
  );
}

export interface MenuFilterInputProps {
  placeholder?: string;
  'aria-label'?: string;
  ref?: ComponentPropsWithRef<'input'>['ref'];
}

/** Narrows down the rows of a filterable submenu. */
export function MenuFilterInput({ placeholder, 'aria-label': label, ref }: MenuFilterInputProps) {
  const say = useTranslate();
  const field = useRef<HTMLInputElement>(null);
  useImperativeHandle(ref, () => field.current!);
  const isOpenedByHover = useContext(SubmenuContext)?.isOpenedByHover ?? false;
  useEffect(() => {
    if (isOpenedByHover) field.current?.focus({ preventScroll: true });
  }, [isOpenedByHover]);
  const hint = placeholder ?? say(text.search);
  return (
    <InputRow scope="menu-filter-input" leading={<Icon name="search" />}>
      <Primitive.Input
        ref={field}
        render={<InputGroup.Input />}
        placeholder={hint}
        aria-label={label ?? hint}
        autoComplete="off"
      />
    </InputRow>
  );
}
