import { useTeamInvitePromo } from '../../../client/team/useTeamInvite.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { SettingLine } from '../../../settings-rows/SettingLine.tsx';
import { text } from './messages.ts';

export function InviteTeammatesSetting() {
  const say = useTranslate();
  const { isEligible, open } = useTeamInvitePromo();
  if (!isEligible) return null;
  return (
    <SettingLine label={say(text.teammates)} description={say(text.teammatesDetail)}>
      <Button onClick={() => open('settings')}>{say(text.inviteTeammates)}</Button>
    </SettingLine>
  );
}
