import { Select as Primitive } from '@base-ui/react/select';
import { type ReactNode, startTransition, useLayoutEffect, useRef, useState } from 'react';
import { focusedElement } from '../../input/focusedElement.ts';
import { useOpenState } from '../floating/useOpenState.ts';
import { SelectContent } from './SelectContent.tsx';
import { SelectItem } from './SelectItem.tsx';
import { SelectTrigger } from './SelectTrigger.tsx';
import { SelectContext, type SelectOption, type SelectSettings } from './selectContext.ts';
import { useControllableState } from '../state/useControllableState.ts';
import { useKeptOptions } from './useKeptOptions.ts';

type PrimitiveProps<Value> = Pick<
  Primitive.Root.Props<Value>,
  | 'name'
  | 'required'
  | 'readOnly'
  | 'open'
  | 'defaultOpen'
  | 'onOpenChange'
  | 'onOpenChangeComplete'
  | 'itemToStringLabel'
  | 'isItemEqualToValue'
>;

export interface SelectProps<Value> extends SelectSettings, PrimitiveProps<Value> {
  options: readonly SelectOption<Value>[];
  value?: Value | null;
  defaultValue?: Value | null;
  onValueChange?: (value: Value | null, change: Primitive.Root.ChangeEventDetails) => void;
  /** The trigger and the options, unless they are to be put together otherwise. */
  children?: ReactNode;
}

/** Picks one of several options. */
function SelectRoot<Value>({
  options,
  value,
  defaultValue = null,
  onValueChange,
  open,
  defaultOpen,
  onOpenChange,
  onOpenChangeComplete,
  name,
  required,
  readOnly,
  itemToStringLabel,
  isItemEqualToValue,
  children,
  ...settings
}: SelectProps<Value>) {
  const { isOpen, rootProps, popupRef, popupProps, anchor } = useOpenState('Select.Root', {
    open,
    defaultOpen,
    onOpenChange,
  });
  const kept = useKeptOptions(options, isOpen, isItemEqualToValue);
  const [chosen, setChosen] = useControllableState<Value | null>(value, defaultValue, undefined, 'Select');
  const [closings, setClosings] = useState(0);
  const trigger = useRef<HTMLButtonElement>(null);
  const isDisabled = settings.disabled === true;
  useLayoutEffect(() => {
    if (!isDisabled || !popupRef.current?.contains(focusedElement())) return;
    const button = trigger.current;
    // While its choice is saved, the trigger can't take the focus back from the list.
    return () => queueMicrotask(() => focusedElement() ?? button?.focus({ preventScroll: true }));
  }, [isDisabled, popupRef]);
  return (
    <SelectContext value={{ ...settings, hasValue: chosen !== null, popupProps, anchor, trigger, closings }}>
      <Primitive.Root<Value>
        {...rootProps}
        {...{ name, required, readOnly, itemToStringLabel, isItemEqualToValue }}
        items={kept}
        value={chosen}
        onValueChange={(next, change) => {
          // The primitive would also choose by itself when the chosen option leaves the list, and by any letter that is
          // typed while the list is closed, such as the first of a message.
          if (change.reason !== 'item-press') return change.cancel();
          onValueChange?.(next, change);
          if (!change.isCanceled) setChosen(next);
        }}
        onOpenChangeComplete={(isOpen) => {
          // Only once the trigger has the focus back.
          if (!isOpen) startTransition(() => setClosings((count) => count + 1));
          onOpenChangeComplete?.(isOpen);
        }}
        disabled={settings.disabled}
        // The backdrop keeps presses from the page, so the page need not be locked.
        modal={false}
      >
        {children ?? <Everything options={kept} />}
      </Primitive.Root>
    </SelectContext>
  );
}

const Everything = ({ options }: { options: readonly SelectOption[] }) => (
  <>
    <SelectTrigger />
    <SelectContent>
      {options.map((option, index) => (
        <SelectItem key={index} option={option} />
      ))}
    </SelectContent>
  </>
);

export const Select = { Root: SelectRoot, Trigger: SelectTrigger, Content: SelectContent, Item: SelectItem };
