import { CopyTextButton } from '../../../platform/app-kit/buttons/copyButtons.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { SettingLine } from '../../../settings-rows/SettingLine.tsx';
import { text } from './messages.ts';

export interface Inbox {
  email: string;
  assigned: boolean;
}

export const usernameOf = ({ email }: Pick<Inbox, 'email'>): string => email.slice(0, email.lastIndexOf('@'));

interface InboxListProps {
  inboxes: readonly Inbox[];
  isPending: boolean;
  onTurnOn(inbox: Inbox): void;
}

export function InboxList({ inboxes, isPending, onTurnOn }: InboxListProps) {
  const say = useTranslate();
  return inboxes.map((inbox) => (
    <div key={inbox.email} role="group" aria-label={inbox.email} className="tamb-settings-section__card">
      <SettingLine
        label={inbox.assigned ? <bdi dir="ltr">{inbox.email}</bdi> : <InboxAddress inbox={inbox} />}
        description={say(inbox.assigned ? text.heldInbox : text.usedInbox)}
      >
        {inbox.assigned && <TurnOnButton isPending={isPending} onTurnOn={() => onTurnOn(inbox)} />}
      </SettingLine>
    </div>
  ));
}

function InboxAddress({ inbox: { email } }: { inbox: Pick<Inbox, 'email'> }) {
  const say = useTranslate();
  return (
    <span className="tamb-native__address">
      <bdi dir="ltr">{email}</bdi>
      <CopyTextButton text={email} label={say(text.copyAddress)} />
    </span>
  );
}

export function TurnOnButton({ isPending, onTurnOn }: { isPending: boolean; onTurnOn(): void }) {
  const say = useTranslate();
  return (
    <Button size="sm" variant="primary" isPending={isPending} onClick={onTurnOn}>
      {say(text.turnOn)}
    </Button>
  );
}
