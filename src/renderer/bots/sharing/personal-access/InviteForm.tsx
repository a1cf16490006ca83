import { type SubmitEvent, useId, useState } from 'react';
import { isEmailAddress } from '../../../../foundation/validate/emailAddress.ts';
import { KitInput } from '../../../platform/app-kit/fields/KitInput.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { addressKeyOf } from './inviteRows.ts';
import { text } from './messages.ts';
import type { InviteSends } from './useInviteSends.ts';

/** Takes one address, to send an invite there or to copy its link. */
export function InviteForm({ sends }: { sends: InviteSends }) {
  const say = useTranslate();
  const problemId = useId();
  const [typed, setTyped] = useState('');
  const [isRefused, setRefused] = useState(false);
  const email = addressKeyOf(typed);
  const isValid = isEmailAddress(email);

  const submit = (event: SubmitEvent) => {
    event.preventDefault();
    // The second press of a double click finds the field empty, and the invite on its way.
    if (!isValid) return setRefused(email !== '');
    // From here on the address has a row, which keeps it if the invite fails.
    void sends.send(email);
    setTyped('');
  };
  const copyLink = async () => {
    if (!isValid) setRefused(true);
    else if (await sends.copyLink(email)) setTyped((now) => (now === typed ? '' : now));
  };

  return (
    <form noValidate onSubmit={submit}>
      <div className="tamb-share-field">
        <KitInput
          type="email"
          aria-label={say(text.address)}
          aria-invalid={isRefused}
          aria-describedby={isRefused ? problemId : undefined}
          placeholder={say(text.address)}
          value={typed}
          onChange={(event) => {
            setTyped(event.target.value);
            setRefused(false);
          }}
        />
        <IconButton
          icon="link"
          variant="secondary"
          title={say(text.copyLink)}
          aria-label={say(text.copyLink)}
          onClick={() => void copyLink()}
        />
        <Button type="submit" variant="primary">
          {say(text.invite)}
        </Button>
      </div>
      {isRefused && (
        <KitText as="p" id={problemId} level="label" color="red" role="alert">
          {say(text.invalidEmail)}
        </KitText>
      )}
    </form>
  );
}
