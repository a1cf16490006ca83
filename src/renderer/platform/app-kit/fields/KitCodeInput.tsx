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

/** For codes from a message or an app. It is a single field, so that a code can be pasted and filled in. */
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
  const [isSelected, setSelected] = useState(false);
  const codeIn = (typed: string) =>
    plainFigures(typed)
      .replaceAll(/[\s\p{Pd}]/gu, '')
      .slice(0, length);
  const change = (typed: string) => {
    const next = codeIn(typed);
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
        // Tab would select everything, and the rest of the code would then replace its beginning.
        onFocus={({ currentTarget: field }) => {
          setHasFocus(true);
          writeOnIn(field);
        }}
        onBlur={() => setHasFocus(false)}
        // The drawn caret stands at the end, so the real one has to stay there, unless the code is typed anew.
        onSelect={({ currentTarget: field }) => {
          const { value: typed, selectionStart, selectionEnd } = field;
          const isWhole = typed !== '' && selectionStart === 0 && selectionEnd === typed.length;
          setSelected(isWhole);
          if (!isWhole) writeOnIn(field);
        }}
        // A press on selected digits moves the caret among them only afterwards, and React doesn't report that.
        onMouseDown={({ currentTarget: field }) => writeOnIn(field)}
        // A complete code replaces what was already typed of it.
        onPaste={({ currentTarget: field, clipboardData }) => {
          if (codeIn(clipboardData.getData('text')).length === length) field.select();
        }}
      />
      {Array.from({ length }, (_, place) => (
        <span
          key={place}
          aria-hidden
          data-active={(hasFocus && place === Math.min(typing.value.length, length - 1)) || undefined}
          data-selected={(hasFocus && isSelected && place < typing.value.length) || undefined}
        >
          {typing.value[place]}
        </span>
      ))}
    </div>
  );
}

const writeOnIn = (field: HTMLInputElement) =>
  field.setSelectionRange(field.value.length, field.value.length);
