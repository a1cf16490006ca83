import { useState } from 'react';
import type { FieldControl } from '../../../platform/app-kit/fields/KitField.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { RevealButton } from '../../../platform/app-kit/fields/RevealButton.tsx';
import { InputGroup } from '../../../platform/ui-kit/fields/InputGroup.tsx';
import { text } from './messages.ts';

interface PasswordInputProps extends FieldControl {
  placeholder?: string;
  disabled: boolean;
  /** What the field holds when it appears. */
  typedBefore: string;
  onChange(password: string): void;
}

/** Uncontrolled, which keeps the password out of the element's attributes. */
export function PasswordInput({ onChange, disabled, typedBefore, ...input }: PasswordInputProps) {
  const say = useTranslate();
  const [isShown, setShown] = useState(false);
  const [fill] = useState(() => (field: HTMLInputElement | null) => {
    if (field) field.value = typedBefore;
  });
  return (
    <InputGroup.Root disabled={disabled}>
      <InputGroup.Input
        {...input}
        ref={fill}
        type={isShown ? 'text' : 'password'}
        autoComplete="new-password"
        spellCheck={false}
        dir="ltr"
        onChange={({ target }) => onChange(target.value)}
      />
      <RevealButton
        isRevealed={isShown}
        label={say(isShown ? text.hidePassword : text.showPassword)}
        onToggle={() => setShown(!isShown)}
      />
    </InputGroup.Root>
  );
}
