import { useState } from 'react';
import { plainFigures } from '../../../../foundation/plainFigures.ts';
import { useComposedText } from '../../input/useComposedText.ts';
import './KitCodeInput.css';

export interface KitCodeInputProps {
  length: number;
  value: string;
  onChange: (value: string) => void;
  /** Called when all characters have been typed. */
  onComplete?: (value: string) => void;
  isDisabled?: boolean;
  isInvalid?: boolean;
  label: string;
}

/** For codes from a message or an app. It is one field, so it can be pasted and filled in. */
export function KitCodeInput({
  length,
  value,
  onChange,
  onComplete,
  isDisabled = false,
  isInvalid = false,
  label,
}: KitCodeInputProps) {
  const [hasFocus, setHasFocus] = useState(false);
  const change = (typed: string) => {
    const next = plainFigures(typed)
      .replaceAll(/[\s\p{Pd}]/gu, '')
      .slice(0, length);
    if (next === value) return;
    onChange(next);
    if (next.length === length) onComplete?.(next);
  };
  const typing = useComposedText(value, (field) => change(field.value));
  return (
    <div className="tamb-kit-code-input" data-invalid={isInvalid || undefined}>
      <input
        type="text"
        inputMode="numeric"
        autoComplete="one-time-code"
        aria-label={label}
        aria-invalid={isInvalid || undefined}
        disabled={isDisabled}
        {...typing}
        onFocus={() => setHasFocus(true)}
        onBlur={() => setHasFocus(false)}
        // The drawn caret stands at the end, so the real one has to stay there.
        onSelect={({ currentTarget: field }) =>
          field.setSelectionRange(field.value.length, field.value.length)
        }
      />
      {Array.from({ length }, (_, place) => (
        <span
          key={place}
          aria-hidden
          data-active={(hasFocus && place === Math.min(typing.value.length, length - 1)) || undefined}
        >
          {typing.value[place]}
        </span>
      ))}
    </div>
  );
}
