import { useMemo } from 'react';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useAuthState } from '../account/useAuth.ts';
import type { AgentRow } from '../roster/agentRow.ts';
import { canManageBot } from '../team/teamBotRules.ts';
import { useTeamMemberList } from '../team/useTeamMemberList.ts';
import { useTeamName } from '../team/useTeams.ts';
import { text } from './messages.ts';
import { type ShareSetting, teammateOf } from './shareDetails.ts';

/** The people and the team around a Bot. */
export function useShareSetting(
  bot: AgentRow | undefined,
  teamId: number | null,
): Omit<ShareSetting, 'audience'> {
  const say = useTranslate();
  const { status, avatarDataUrl } = useAuthState();
  const teamName = useTeamName(teamId);
  const canShare = bot !== undefined && canManageBot(bot);
  // Somebody who was invited from outside the team can't list its people.
  const members = useTeamMemberList(canShare && teamName !== null ? teamId : null);
  const { displayName = '', email = '' } = status.kind === 'logged-in' ? status : {};
  const ownerName = bot?.viewerIsOwner === false ? bot.ownerDisplayName?.trim() || say(text.owner) : null;

  return useMemo(
    () => ({
      viewer: {
        userId: members?.find(({ isViewer }) => isViewer)?.userId ?? null,
        name: displayName,
        email,
        avatarSrc: avatarDataUrl,
      },
      owner: ownerName === null ? null : { userId: null, name: ownerName, email: '', avatarSrc: null },
      everyone: { teamName, label: teamName ?? say(text.yourTeam), iconSrc: null },
      canShare,
      teammates: (members ?? []).map(teammateOf),
    }),
    [members, displayName, email, avatarDataUrl, ownerName, teamName, canShare, say],
  );
}
