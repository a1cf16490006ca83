import { type ChangeEvent, type CompositionEvent, useCallback, useRef } from 'react';
import { useCommerce } from '../CommerceProvider.tsx';
import {
  canonicalOf,
  displayOf,
  foreignAmount,
  isDecimalMark,
  isAmountText,
  isSeparator,
} from '../../../foundation/model/payments/amountText.ts';
import { localeNumberSymbols } from '../../../foundation/model/payments/localeNumbers.ts';
import { replaceOnEntry } from '../../../foundation/page/selectOnEntry.ts';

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

  /** The selection that the next change replaces. */
  const replaced = useRef({ start: 0, end: 0 });

  const ref = useCallback(
    (input: HTMLInputElement | null) => {
      if (!input) return;
      const refuseNonAmount = (event: InputEvent) => {
        const { value: shown, selectionStart, selectionEnd } = input;
        replaced.current = { start: selectionStart ?? shown.length, end: selectionEnd ?? shown.length };
        const { inputType, data } = event;
        if (inputType !== 'insertText' || data === null) return;
        const { start, end } = replaced.current;
        const rest = canonicalOf(shown.slice(0, start) + shown.slice(end), symbols);
        const isSecond = isSeparator(data, symbols) && rest.includes('.');
        const isFraction = end === shown.length && isOfThousands(rest, data);
        if (isSecond ? isFraction : isAmountText(data, symbols)) return;
        event.preventDefault();
        onRefuse();
      };
      /** In "1.500,00", the first mark wasn't that of the fraction after all. */
      const isOfThousands = (amount: string, next: string) =>
        /^\d{1,3}\.\d{3}$/.test(amount) && isDecimalMark(next, symbols) === isAmbiguous.current;
      input.addEventListener('beforeinput', refuseNonAmount);
      return () => input.removeEventListener('beforeinput', refuseNonAmount);
    },
    [symbols, onRefuse],
  );

  /** An input method's text must stay as it is until it is complete. Japanese ones write "１２．５", even in Germany. */
  const onCompositionEnd = ({ currentTarget, data }: CompositionEvent<HTMLInputElement>) => {
    const { value: text, selectionStart } = currentTarget;
    const end = selectionStart ?? text.length;
    const piece = foreignAmount(data, symbols).replace('.', symbols.decimal);
    const whole = text.slice(0, end - data.length) + piece + text.slice(end);
    onValueChange(displayOf(canonicalOf(whole, symbols), symbols));
  };

  const onChange = (event: ChangeEvent<HTMLInputElement>) => {
    const input = event.currentTarget;
    const { inputType, data, isComposing } = event.nativeEvent as InputEvent;
    if (isComposing) {
      onValueChange(input.value);
      return;
    }
    const isTyped = inputType === 'insertText';
    let text = input.value;
    let caret = input.selectionStart ?? text.length;

    if (/^insert(From|Replacement)/.test(inputType)) {
      const { start, end } = replaced.current;
      const [before, after] = [value.slice(0, start), value.slice(end)];
      // Only the inserted part may be written in another way.
      const isPart = text.startsWith(before) && text.endsWith(after) && text.length >= start + after.length;
      const piece = foreignAmount(isPart ? text.slice(start, text.length - after.length) : text, symbols);
      const kept = isPart ? [before, after] : ['', ''];
      if (piece.includes('.') && kept.some((side) => side.includes(symbols.decimal))) {
        onRefuse();
        return;
      }
      text = kept[0] + piece.replace('.', symbols.decimal);
      caret = text.length;
      text += kept[1];
      isAmbiguous.current = false;
    }

    // A user who deletes a separator means the figure beyond it.
    const isSeparatorGone =
      /^deleteContent(Back|For)ward$/.test(inputType) &&
      text.length === value.length - 1 &&
      value[caret] === symbols.group;
    if (isSeparatorGone && inputType === 'deleteContentBackward') caret--;
    if (isSeparatorGone) text = text.slice(0, caret) + text.slice(caret + 1);
    if (isTyped && data !== null && isSeparator(data, symbols)) {
      // A second mark gets this far only if the first one separated thousands.
      const written = text.slice(0, caret - data.length);
      const whole = written.replace(symbols.decimal, '');
      isAmbiguous.current = !isDecimalMark(data, symbols) && whole === written;
      text = whole + symbols.decimal + text.slice(caret);
      caret = whole.length + 1;
    }

    let canonical = canonicalOf(text, symbols);
    let before = canonicalOf(text.slice(0, caret), symbols).length;
    if (!canonical.includes('.')) isAmbiguous.current = false;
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
  return { ...replaceOnEntry, ref, onChange, onCompositionEnd };
}

/** Where the caret is after `count` characters, separators not counted. */
function positionAfter(shown: string, count: number, group: string): number {
  let left = count;
  let at = 0;
  while (at < shown.length && left > 0) if (shown[at++] !== group) left--;
  return at;
}
