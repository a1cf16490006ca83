import { AccountAvatar } from '../avatars/AccountAvatar.tsx';
import { describeAccount } from '../client/account/describeAccount.ts';
import { useAuthActions, useAuthState } from '../client/account/useAuth.ts';
import { reportOutcome } from '../platform/errorReports.ts';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { Button } from '../platform/ui-kit/buttons/Button.tsx';
import { text } from './messages.ts';

/** The user who is being shown around, and a way to sign out for anybody else. */
export function AccountChip({ arriving }: { arriving: boolean }) {
  const say = useTranslate();
  const auth = useAuthState();
  const { logout } = useAuthActions();
  const account = describeAccount(say, auth);
  const email = auth.status.kind === 'logged-in' ? auth.status.email : null;
  return (
    <aside className="tamb-onboarding__account" data-arriving={arriving || undefined}>
      <AccountAvatar account={account} sizePx={24} />
      <bdi>{email ?? account.name}</bdi>
      <Button variant="ghost" onClick={() => reportOutcome('sign-out', logout())}>
        {say(text.signOut)}
      </Button>
    </aside>
  );
}
