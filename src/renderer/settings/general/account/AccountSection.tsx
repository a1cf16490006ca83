import { AccountAvatar } from '../../../avatars/AccountAvatar.tsx';
import { describeAccount } from '../../../client/account/describeAccount.ts';
import { useAuth } from '../../../client/account/useAuth.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { reportOutcome } from '../../../platform/errorReports.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { CopyValueButton } from '../../../settings-rows/CopyValueButton.tsx';
import { useSettingsPresentation } from '../../../settings-rows/presentation.tsx';
import { SettingCard } from '../../../settings-rows/SettingCard.tsx';
import { SettingsSection } from '../../../settings-rows/SettingsSection.tsx';
import './accountSection.css';
import { ChangePhoto } from './ChangePhoto.tsx';
import { InviteTeammatesSetting } from './InviteTeammatesSetting.tsx';
import { text } from './messages.ts';
import { NameSetting } from './NameSetting.tsx';
import { TeamBotLinkPreviewsSetting } from './TeamBotLinkPreviewsSetting.tsx';
import { TeamSetting } from './TeamSetting.tsx';

export function AccountSection() {
  const say = useTranslate();
  const auth = useAuth();
  const { close } = useSettingsPresentation();
  if (auth.status.kind !== 'logged-in') return null;
  const { authId, displayName = '', email } = auth.status;
  const account = describeAccount(say, auth);
  const signOut = () => {
    close();
    reportOutcome('sign-out', auth.logout());
  };
  return (
    // What was typed or picked for one account never goes to the next.
    <SettingsSection key={authId} anchorId="account">
      <div className="tamb-account-profile">
        <AccountAvatar account={account} sizePx={44} />
        <b>
          <bdi>{account.name}</bdi>
        </b>
        <ChangePhoto />
        <Button onClick={signOut}>{say(text.signOut)}</Button>
      </div>
      <NameSetting name={displayName} />
      {email && (
        <SettingCard anchorId="account-email">
          <bdi className="tamb-account-email">{email}</bdi>
          <CopyValueButton ariaLabel={say(text.copyEmail)} subject="email" value={email} />
        </SettingCard>
      )}
      <TeamSetting />
      <InviteTeammatesSetting />
      <TeamBotLinkPreviewsSetting />
    </SettingsSection>
  );
}
