import { type FormEvent, useId } from 'react';
import { isTextingEmail } from '../../../../contracts/host/texting.ts';
import { KitInput } from '../../../platform/app-kit/fields/KitInput.tsx';
import { KitPhoneField } from '../../../platform/app-kit/fields/KitPhoneField.tsx';
import { dialledNumberOf, regionFromLocale } from '../../../platform/app-kit/fields/phoneCountry.ts';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import type { LinkAddress, LinkStep } from '../linkStep.ts';
import { LinkPillButton } from '../LinkPillButton.tsx';
import { text } from '../messages.ts';
import { useTextedBot } from '../useTextedBot.ts';
import type { TextingLineLink } from '../useTextingLineLink.ts';
import { StepFace } from './StepFace.tsx';

export const newTypedAddress = () => ({
  region: regionFromLocale(navigator.language),
  phone: '',
  apple_id_email: '',
});

interface AddressStepProps {
  step: Extract<LinkStep, { kind: 'enter_address' }>;
  link: TextingLineLink;
  typed: ReturnType<typeof newTypedAddress>;
  onTyped(typed: ReturnType<typeof newTypedAddress>): void;
}

export function AddressStep({ step, link, typed, onTyped }: AddressStepProps) {
  const say = useTranslate();
  const { name } = useTextedBot();
  const noteId = useId();
  const { mode, problem } = step;
  const isPhone = mode === 'phone';
  const { isPending } = link.send;
  const change = (part: Partial<typeof typed>) => {
    onTyped({ ...typed, ...part });
    // The problem with the last address says nothing about this one.
    if (problem) link.apply({ kind: 'switch_mode', mode });
  };

  function addressOf(): LinkAddress | null {
    const value = typed[mode].trim();
    if (isPhone) {
      const number = dialledNumberOf(value, typed.region);
      return number === null ? null : { kind: 'phone', number };
    }
    return isTextingEmail(value) ? { kind: 'apple_id_email', email: value } : null;
  }
  function submit(event: FormEvent) {
    event.preventDefault();
    if (isPending) return;
    const address = addressOf();
    if (address) link.send.dispatch(address);
    else link.apply({ kind: 'invalid_address' });
  }
  const label = say(isPhone ? text.phoneNumber : text.appleEmail);
  const input = (
    <KitInput
      key={mode}
      autoFocus
      type={isPhone ? 'tel' : 'email'}
      autoComplete={isPhone ? 'tel' : 'email'}
      aria-label={label}
      aria-invalid={problem !== null || undefined}
      aria-describedby={problem ? noteId : undefined}
      placeholder={isPhone ? undefined : label}
      value={typed[mode]}
      readOnly={isPending}
      onChange={({ currentTarget }) => change({ [mode]: currentTarget.value })}
    />
  );
  return (
    <form noValidate className="tamb-link-step" onSubmit={submit}>
      <StepFace
        title={say(text.textBot, { name })}
        detail={say(text.codeFirst)}
        actions={
          <>
            <LinkPillButton type="submit" variant="primary" isPending={isPending}>
              {say(text.sendCode)}
            </LinkPillButton>
            <LinkPillButton
              variant="ghost"
              disabled={isPending}
              onClick={() => link.apply({ kind: 'switch_mode', mode: isPhone ? 'apple_id_email' : 'phone' })}
            >
              {say(isPhone ? text.useEmail : text.usePhone)}
            </LinkPillButton>
          </>
        }
      >
        {isPhone ? (
          <KitPhoneField
            label={label}
            region={typed.region}
            disabled={isPending}
            onRegionChange={(region) => change({ region })}
          >
            {input}
          </KitPhoneField>
        ) : (
          input
        )}
        {problem && (
          <KitText as="p" id={noteId} role="alert" color="red">
            {say(isPhone ? text.invalidPhone : text.invalidEmail)}
          </KitText>
        )}
      </StepFace>
    </form>
  );
}
