import { type KeyboardEvent, useId } from 'react';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useFocusForRetry } from '../../platform/behaviours/useFocusForRetry.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { TextInput } from '../../platform/ui-kit/fields/TextInput.tsx';
import { text } from './messages.ts';

interface AccountLabelFormProps {
  value: string;
  isBusy: boolean;
  /** False while the name can't be used. */
  canSubmit: boolean;
  submitLabel?: string;
  /** Labels the field, since nothing around it says what it is for. */
  isLabelled?: boolean;
  onChange(value: string): void;
  onSubmit(): void;
  onKeyDown?(event: KeyboardEvent<HTMLInputElement>): void;
}

/** Asks for the name by which the Bot tells a further account from the others. */
export function AccountLabelForm({
  value,
  isBusy,
  canSubmit,
  submitLabel,
  isLabelled = false,
  onChange,
  onSubmit,
  onKeyDown,
}: AccountLabelFormProps) {
  const say = useTranslate();
  const id = useId();
  useFocusForRetry(isBusy);
  return (
    <form
      className="tamb-connector-card__label"
      onSubmit={(event) => {
        event.preventDefault();
        if (canSubmit && !isBusy) onSubmit();
      }}
    >
      {isLabelled && (
        <label htmlFor={id}>
          <KitText color="secondary">{say(text.accountName)}</KitText>
        </label>
      )}
      <TextInput
        id={id}
        // The form replaces the button that was pressed.
        autoFocus
        aria-label={say(text.accountName)}
        placeholder={say(text.accountPlaceholder)}
        maxLength={60}
        value={value}
        disabled={isBusy}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={onKeyDown}
      />
      <Button type="submit" variant="primary" size="lg" disabled={!canSubmit} isPending={isBusy}>
        {submitLabel ?? say(text.signIn)}
      </Button>
    </form>
  );
}
