import { type FormEvent, useId, useState } from 'react';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { TextInput } from '../../../platform/ui-kit/fields/TextInput.tsx';
import { SettingLine } from '../../../settings-rows/SettingLine.tsx';
import { text as sharedText } from '../messages.ts';
import { text } from './messages.ts';
import { type Inbox, TurnOnButton, usernameOf } from './InboxList.tsx';

const USERNAME = /^[a-z\d][\w.-]{2,63}$/i;

interface InboxAddressCardProps {
  domain: string;
  /** The one that is held for the account. */
  inbox: Inbox | undefined;
  startChoosing: boolean;
  isPending: boolean;
  /** Gets the part before the at sign. */
  onTurnOn(username: string): void;
}

export function InboxAddressCard(props: InboxAddressCardProps) {
  const { inbox, startChoosing, isPending, onTurnOn } = props;
  const say = useTranslate();
  const [isChoosing, setIsChoosing] = useState(startChoosing);
  return (
    <div role="group" aria-label={say(text.emailAddress)} className="tamb-settings-section__card">
      {inbox && !isChoosing ? (
        <SettingLine label={<bdi dir="ltr">{inbox.email}</bdi>} description={say(text.heldInbox)}>
          <Button size="sm" disabled={isPending} onClick={() => setIsChoosing(true)}>
            {say(text.chooseAnother)}
          </Button>
          <TurnOnButton isPending={isPending} onTurnOn={() => onTurnOn(usernameOf(inbox))} />
        </SettingLine>
      ) : (
        <AddressForm {...props} onCancel={inbox && (() => setIsChoosing(false))} />
      )}
    </div>
  );
}

interface AddressFormProps
  extends Pick<InboxAddressCardProps, 'domain' | 'inbox' | 'isPending' | 'onTurnOn'> {
  onCancel: (() => void) | undefined;
}

function AddressForm({ domain, inbox, isPending, onTurnOn, onCancel }: AddressFormProps) {
  const say = useTranslate();
  const noteId = useId();
  const [typed, setTyped] = useState('');
  const username = typed.trim();
  const email = `${username}@${domain}`.toLowerCase();
  const problem =
    username === ''
      ? null
      : email === inbox?.email.toLowerCase()
        ? text.sameAddress
        : USERNAME.test(username)
          ? null
          : text.badName;
  const canSave = username !== '' && problem === null;
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (canSave && !isPending) onTurnOn(username);
  };
  return (
    <form className="tamb-setting-card tamb-native__choice" onSubmit={submit}>
      <div className="tamb-native__form" dir="ltr">
        <TextInput
          autoFocus
          aria-label={say(text.nameField)}
          aria-describedby={problem ? noteId : undefined}
          aria-invalid={problem !== null || undefined}
          autoComplete="off"
          spellCheck={false}
          maxLength={64}
          value={typed}
          onChange={(event) => setTyped(event.target.value)}
        />
        <KitText color="secondary">@{domain}</KitText>
        <Button type="submit" variant="primary" disabled={!canSave} isPending={isPending}>
          {say(text.save)}
        </Button>
        {onCancel && (
          <Button variant="ghost" onClick={onCancel}>
            {say(sharedText.cancel)}
          </Button>
        )}
      </div>
      {problem && (
        <KitText as="p" id={noteId} role="alert" level="label" color="red">
          {say(problem)}
        </KitText>
      )}
    </form>
  );
}
