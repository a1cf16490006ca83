import { type Ref, useEffect } from 'react';
import { useAuthActions } from '../../client/account/useAuth.ts';
import { useLinkOpener } from '../../client/links/linkOpener.ts';
import { useClient } from '../../client/useClient.tsx';
import type { EnforcingTeam } from '../../../foundation/model/accounts/enforcingTeam.ts';
import { outsideAddresses } from '../../../foundation/model/addresses/outsideAddresses.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { StageMessage } from '../layout/StageMessage.tsx';
import { text as sharedText } from '../messages.ts';
import { text } from './messages.ts';

function privacySettingsOf(team: EnforcingTeam | undefined): string {
  const url = new URL('/dashboard/settings/privacy', outsideAddresses.website);
  if (team) url.searchParams.set('team', team.teamSlug ?? String(team.teamId));
  return url.href;
}

/** In the place of the whole app, while a team lets none of its members' data be stored. */
export function TeamPrivacyScreen({
  enforcingTeams,
  ref,
}: {
  enforcingTeams: readonly EnforcingTeam[];
  ref?: Ref<HTMLElement>;
}) {
  const { say, locale } = useTexts();
  const { logout } = useAuthActions();
  const openLink = useLinkOpener();
  const { desktopWindow, roster } = useClient();
  // The setting may have been changed meanwhile. The box may sleep by now, and only a person's read wakes it.
  useEffect(() => desktopWindow.subscribeWindowFocus(roster.retry), [desktopWindow, roster]);
  const count = enforcingTeams.length;
  const teams = new Intl.ListFormat(locale).format(enforcingTeams.map(({ teamName }) => teamName));
  return (
    <StageMessage
      ref={ref}
      icon="lock"
      title={say(text.privacyBlocked)}
      detail={say(text.privacyBlockedDetail, { count, teams })}
    >
      {(count > 0 ? enforcingTeams : [undefined]).map((team, index) => (
        <Button
          key={team?.teamId ?? 0}
          variant={index === 0 ? 'primary' : 'secondary'}
          onClick={() => openLink(privacySettingsOf(team))}
        >
          {team && count > 1
            ? say(text.openSettingsOfTeam, { team: team.teamName })
            : say(text.openPrivacySettings)}
        </Button>
      ))}
      <Button variant="ghost" onClick={() => reportOutcome('sign-out', logout())}>
        {say(sharedText.signOut)}
      </Button>
    </StageMessage>
  );
}
