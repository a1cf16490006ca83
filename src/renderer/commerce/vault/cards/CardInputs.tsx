import { useLayoutEffect, useRef, useState } from 'react';
import { brandOf } from '../../../../foundation/model/payments/paymentCard.ts';
import type { FieldControl } from '../../../platform/app-kit/fields/KitField.tsx';
import { useComposedText } from '../../../platform/input/useComposedText.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { RevealButton } from '../../../platform/app-kit/fields/RevealButton.tsx';
import { InputGroup } from '../../../platform/ui-kit/fields/InputGroup.tsx';
import { CardMark } from '../../payments/marks.tsx';
import {
  cardNumberDigitsOf,
  caretAfterDigits,
  digitsOf,
  groupedCardNumber,
  maskedCardNumber,
  typedExpiry,
} from './cardText.ts';
import { text } from './messages.ts';

interface CardInputProps extends FieldControl {
  value: string;
  disabled: boolean;
  onChange(value: string): void;
}

/** Shows all digits only while the field has the focus. */
export function CardNumberInput({ value: digits, disabled, onChange, ...control }: CardInputProps) {
  const input = useRef<HTMLInputElement>(null);
  const [isFocused, setFocused] = useState(false);
  const caretDigits = useRef<number>(null);
  const shown = isFocused ? groupedCardNumber(digits) : maskedCardNumber(digits);
  // Grouping the digits anew would throw the caret to the end.
  useLayoutEffect(() => {
    if (caretDigits.current === null) return;
    const caret = caretAfterDigits(shown, caretDigits.current);
    caretDigits.current = null;
    input.current?.setSelectionRange(caret, caret);
  });
  const typing = useComposedText(shown, (field) => {
    // A mask isn't a number. The field can change before it knows that it has the focus.
    if (field.value.includes('•')) return;
    const before = field.value.slice(0, field.selectionStart ?? undefined);
    caretDigits.current = cardNumberDigitsOf(before).length;
    onChange(cardNumberDigitsOf(field.value));
  });
  return (
    <InputGroup.Root disabled={disabled}>
      <InputGroup.Input
        {...control}
        {...typing}
        ref={input}
        name="cc_number"
        autoComplete="cc-number"
        inputMode="numeric"
        spellCheck={false}
        dir="ltr"
        onFocus={() => setFocused(true)}
        // The digits stay visible while the user compares them with a picture in another program.
        onBlur={({ currentTarget }) => setFocused(document.activeElement === currentTarget)}
      />
      <CardMark brand={brandOf(digits)?.brand ?? ''} />
    </InputGroup.Root>
  );
}

export function ExpiryInput({ value, disabled, onChange, ...control }: CardInputProps) {
  const say = useTranslate();
  const typing = useComposedText(value, (field) => onChange(typedExpiry(field.value, value)));
  return (
    <InputGroup.Root disabled={disabled}>
      <InputGroup.Input
        {...control}
        {...typing}
        name="cc_exp"
        autoComplete="cc-exp"
        inputMode="numeric"
        dir="ltr"
        placeholder={say(text.expiryFormat)}
      />
    </InputGroup.Root>
  );
}

export function SecurityCodeInput({ value, disabled, onChange, ...control }: CardInputProps) {
  const say = useTranslate();
  const [isShown, setShown] = useState(false);
  const typing = useComposedText(value, (field) => onChange(digitsOf(field.value).slice(0, 4)));
  return (
    <InputGroup.Root disabled={disabled}>
      <InputGroup.Input
        {...control}
        {...typing}
        type={isShown ? 'text' : 'password'}
        name="cc_csc"
        autoComplete="cc-csc"
        inputMode="numeric"
        dir="ltr"
      />
      <RevealButton
        isRevealed={isShown}
        label={say(isShown ? text.hideCode : text.showCode)}
        onToggle={() => setShown(!isShown)}
      />
    </InputGroup.Root>
  );
}
