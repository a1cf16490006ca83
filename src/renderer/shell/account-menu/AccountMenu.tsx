import { useState } from 'react';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { AccountAvatar } from '../../avatars/AccountAvatar.tsx';
import { hostAuthMessage } from '../../client/account/hostAuthMessage.ts';
import { describeAccount } from '../../client/account/describeAccount.ts';
import { useAddAccountLoop } from '../../client/account/useAddAccountLoop.ts';
import { useAlert } from '../../client/notices/useAlert.ts';
import { useAuthState } from '../../client/account/useAuth.ts';
import { useTeamInvitePromo } from '../../client/team/useTeamInvite.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitMenu } from '../../platform/app-kit/floating/KitMenu.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { UpdateMenuItem } from '../../updates/lateViews.tsx';
import { LazyAboutDialog } from '../about/LazyAboutDialog.tsx';
import { text as aboutText } from '../about/messages.ts';
import { FeedbackOutlet } from '../feedback/FeedbackOutlet.tsx';
import { text as sharedText } from '../messages.ts';
import { text } from './messages.ts';
import './accountMenu.css';
import { AddAccountDialog } from './AddAccountDialog.tsx';
import { UsageInfoRow } from './UsageInfoRow.tsx';

/** Who is signed in, at the foot of the sidebar, and the ways to be somebody else. */
export function AccountMenu() {
  const say = useTranslate();
  const state = useAuthState();
  const { auth, savedAccounts, desktopWindow, feedbackDialog } = useClient();
  const { accounts = [], activeAccountId = null } = shownValue(useStore(savedAccounts.snapshots)) ?? {};
  const account = describeAccount(say, state);
  const email = state.status.kind === 'logged-in' ? state.status.email : undefined;

  const [isAboutOpen, setIsAboutOpen] = useState(false);
  const invitePromo = useTeamInvitePromo();
  const addAccount = useAddAccountLoop();
  const { raise } = useAlert();
  const switchAccount = async (accountId: string) => {
    await auth.switchAccount(accountId);
    const { status, error } = auth.snapshots.get();
    // Whoever ends up signed out reads the reason on the sign-in page.
    if (!error || status.kind !== 'logged-in') return;
    auth.clearError();
    await raise({
      kind: 'notice',
      title: say(text.accountNotSwitched),
      description: hostAuthMessage(error, say),
    });
  };

  return (
    <>
      <KitMenu.Root onOpenChange={(isOpen) => isOpen && void savedAccounts.refresh()}>
        <KitMenu.Trigger>
          <button type="button" className="tamb-agents-sidebar__foot" title={account.name}>
            <AccountAvatar account={account} sizePx={28} />
            <b>{account.name}</b>
            <Icon name="chevron-up-down" />
          </button>
        </KitMenu.Trigger>
        <KitMenu.Content placement="top-start" aria-label={say(text.account)}>
          <KitMenu.Section title={accounts.length > 1 ? say(text.accounts) : email}>
            {accounts.length > 1 && (
              <KitMenu.RadioGroup
                value={activeAccountId}
                onValueChange={(id: string) => reportOutcome('switch-account', switchAccount(id))}
              >
                {accounts.map(({ id, name, email: address }) => (
                  <KitMenu.RadioItem key={id} value={id} description={name && address} closeOnSelect>
                    {name ?? address}
                  </KitMenu.RadioItem>
                ))}
              </KitMenu.RadioGroup>
            )}
            <KitMenu.Item onSelect={() => reportOutcome('add-account', addAccount())}>
              {say(text.addAccount)}
            </KitMenu.Item>
          </KitMenu.Section>
          <KitMenu.Divider />
          <UpdateMenuItem />
          <UsageInfoRow />
          {invitePromo.isEligible && (
            <KitMenu.Item onSelect={() => invitePromo.open('profile_menu')}>
              {say(text.inviteTeammates)}
            </KitMenu.Item>
          )}
          <KitMenu.Item onSelect={() => desktopWindow.ingestOpenSettings(null)}>
            {say(text.settings)}
          </KitMenu.Item>
          <KitMenu.Item onSelect={feedbackDialog.open}>{say(text.sendFeedback)}</KitMenu.Item>
          <KitMenu.Item onSelect={() => setIsAboutOpen(true)}>{say(aboutText.about)}</KitMenu.Item>
          <KitMenu.Item onSelect={() => reportOutcome('sign-out', auth.logout())}>
            {say(sharedText.signOut)}
          </KitMenu.Item>
        </KitMenu.Content>
      </KitMenu.Root>
      <AddAccountDialog />
      <FeedbackOutlet />
      {isAboutOpen && <LazyAboutDialog onClose={() => setIsAboutOpen(false)} />}
    </>
  );
}
