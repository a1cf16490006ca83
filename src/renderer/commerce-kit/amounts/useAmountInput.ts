import { type ChangeEvent, useCallback, useRef } from 'react';
import { useCommerce } from '../CommerceProvider.tsx';
import { canonicalOf, canonicalOfForeign, displayOf, isAmountText, isSeparator } from './amountText.ts';
import { localeNumberSymbols } from './localeNumbers.ts';

export interface AmountInputOptions {
  /** As the field shows it. */
  value: string;
  onValueChange(value: string): void;
  /** A key was pressed that has no place in an amount. */
  onRefuse(): void;
}

/** Lets people write an amount in their own figures, and groups it while they do. */
export function useAmountInput({ value, onValueChange, onRefuse }: AmountInputOptions) {
  const symbols = localeNumberSymbols(useCommerce().locale);
  /** The fraction was begun with a mark that may also stand between thousands. */
  const isAmbiguous = useRef(false);

  const ref = useCallback(
    (input: HTMLInputElement | null) => {
      if (!input) return;
      const refuseNonAmount = (event: InputEvent) => {
        if (event.inputType !== 'insertText' || event.data === null) return;
        if (isAmountText(event.data, symbols)) return;
        event.preventDefault();
        onRefuse();
      };
      input.addEventListener('beforeinput', refuseNonAmount);
      return () => input.removeEventListener('beforeinput', refuseNonAmount);
    },
    [symbols, onRefuse],
  );

  const onChange = (event: ChangeEvent<HTMLInputElement>) => {
    const input = event.currentTarget;
    const { inputType, data } = event.nativeEvent as InputEvent;
    const isTyped = inputType === 'insertText';
    const isForeign = /^insert(From|Replacement)/.test(inputType);
    let text = input.value;
    let caret = input.selectionStart ?? text.length;

    // Beyond a separator lies the figure that was meant.
    const isSeparatorGone =
      /^deleteContent(Back|For)ward$/.test(inputType) &&
      text.length === value.length - 1 &&
      value[caret] === symbols.group;
    if (isSeparatorGone && inputType === 'deleteContentBackward') caret--;
    if (isSeparatorGone) text = text.slice(0, caret) + text.slice(caret + 1);
    if (isTyped && data !== null && data !== symbols.decimal && isSeparator(data, symbols)) {
      text = text.slice(0, caret - data.length) + symbols.decimal + text.slice(caret);
      isAmbiguous.current = true;
    }

    let canonical = isForeign ? canonicalOfForeign(text, symbols) : canonicalOf(text, symbols);
    let before = isForeign ? canonical.length : canonicalOf(text.slice(0, caret), symbols).length;
    if (!canonical.includes('.') || isForeign) isAmbiguous.current = false;
    // "1,000" was a thousand after all.
    if (isAmbiguous.current && isTyped && /\d\.\d{3}$/.test(canonical)) {
      canonical = canonical.replace('.', '');
      before--;
      isAmbiguous.current = false;
    }

    const shown = displayOf(canonical, symbols);
    onValueChange(shown);
    if (shown === input.value) return;
    const at = positionAfter(shown, before, symbols.group);
    queueMicrotask(() => {
      if (document.activeElement === input) input.setSelectionRange(at, at);
    });
  };
  return { ref, onChange };
}

/** Where the caret stands after so many characters, separators not counted. */
function positionAfter(shown: string, count: number, group: string): number {
  let left = count;
  let at = 0;
  while (at < shown.length && left > 0) if (shown[at++] !== group) left--;
  return at;
}
