import type { ReactNode, RefObject } from 'react';
import { fillField } from '../../../../foundation/page/fillField.ts';
import { useTranslation } from '../../texts/translation.tsx';
import { CloseSmIcon } from '../icons/icons.ts';
import { text } from '../messages.ts';

type InputRef = RefObject<HTMLInputElement | null>;

export function InputTrailing({
  inputRef,
  showsClearButton,
  trailing,
}: {
  inputRef: InputRef;
  showsClearButton: boolean;
  trailing?: ReactNode;
}) {
  if (!showsClearButton && !trailing) return null;
  return (
    <span className="zellds-input-trailing">
      <span>
        {showsClearButton && <InputClearButton inputRef={inputRef} />}
        {trailing}
      </span>
    </span>
  );
}

const InputClearButton = ({ inputRef }: { inputRef: InputRef }) => (
  <button
    type="button"
    tabIndex={-1}
    aria-label={useTranslation().t(text.clear)}
    className="zellds-input-clear"
    // The field keeps the focus.
    onMouseDown={(event) => event.preventDefault()}
    onClick={() => inputRef.current && clear(inputRef.current)}
  >
    <CloseSmIcon aria-hidden />
  </button>
);

function clear(input: HTMLInputElement): void {
  fillField(input, '');
  input.focus();
}
