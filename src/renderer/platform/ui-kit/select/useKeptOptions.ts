import { useHeldValue } from '../../../../foundation/page/useHeldValue.ts';
import type { SelectOption } from './selectContext.ts';

/**
 * Options may come and go while their list is open, such as cards that are saved on another computer. Each keeps its
 * place until the list closes. Otherwise another one could slip under the pointer, or under Enter, just as somebody
 * chooses.
 */
export function useKeptOptions<Value>(
  options: readonly SelectOption<Value>[],
  isOpen: boolean,
  isSame: (one: Value, other: Value) => boolean = Object.is,
): readonly SelectOption<Value>[] {
  const opened = useHeldValue(options, isOpen);
  if (opened === options) return options;
  const findIn = (list: typeof options, { value }: SelectOption<Value>) =>
    list.find((option) => isSame(option.value, value));
  return [
    ...opened.map((option) => findIn(options, option) ?? { ...option, disabled: true }),
    ...options.filter((option) => !findIn(opened, option)),
  ];
}
