import { useState } from 'react';
import { cardRoleOf } from '../../../../card-formats/forms/fieldRoles.ts';
import type { UserFormField } from '../../../../card-formats/forms/userForm.ts';
import { homeLocaleOf } from '../../../platform/messages/homeLocale.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { RevealButton } from '../../../platform/app-kit/fields/RevealButton.tsx';
import { InputGroup } from '../../../platform/ui-kit/fields/InputGroup.tsx';
import { fieldInputOf } from '../fieldInput.ts';
import { text } from '../messages.ts';
import type { ControlProps } from './controlProps.ts';

/** People check these against the card in their hand. */
const REVEALED_AT_FIRST = new Set(['cc_number', 'cc_exp', 'cc_name']);

interface TextControlProps extends ControlProps {
  field: UserFormField;
  fields: readonly UserFormField[];
}

export function TextControl({ field, fields, disabled, onChange, ...input }: TextControlProps) {
  const { say, locale } = useTexts();
  const [isRevealed, setRevealed] = useState(REVEALED_AT_FIRST.has(cardRoleOf(field) ?? ''));
  const { type, ...hints } = fieldInputOf(field, fields, input.value);
  const isSecret = type === 'password';
  // The browser's own number field turns "2,5" into 25 and "1.000" into 1, and the wheel changes its value.
  const isPlain = type === 'number' || (isSecret && isRevealed);
  return (
    <InputGroup.Root disabled={disabled}>
      <InputGroup.Input
        dir="auto"
        {...input}
        {...hints}
        type={isPlain ? 'text' : type}
        lang={homeLocaleOf(locale)}
        spellCheck={false}
        onChange={({ target }) => onChange(target.value)}
      />
      {isSecret && (
        <RevealButton
          isRevealed={isRevealed}
          label={say(isRevealed ? text.conceal : text.reveal, { label: field.label })}
          onToggle={() => setRevealed(!isRevealed)}
        />
      )}
    </InputGroup.Root>
  );
}
