import { useEffect } from 'react';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { useFeatureGate } from '../experiments/featureGates.ts';
import { useStoreRead } from '../reads/useStoreRead.ts';
import { useClient } from '../useClient.tsx';
import { text } from './messages.ts';
import { useWorkingTeamId } from './useTeams.ts';

/** Whether to offer inviting teammates. Asks the host once the gate is on and the user has a team. */
export function useTeamInvitePromo() {
  const { teamInvite, experiments, desktop } = useClient();
  const { open, loadEligibility } = teamInvite;
  const isOn = useFeatureGate('tamb_invite_teammates');
  const isOnForUnified = useFeatureGate('tamb_invite_teammates_unified_teams');
  const placement = useStoreSelector(
    experiments.snapshots,
    (known) => known?.inviteTeammatesPlacement ?? 'control',
  );
  const teamId = useWorkingTeamId();
  useEffect(() => {
    if (isOn && teamId !== null) loadEligibility();
  }, [isOn, teamId, loadEligibility]);

  const eligibility = shownValue(useStore(teamInvite.eligibility));
  const applies = isOn && eligibility?.kind === 'eligible' && eligibility.teamId === teamId;
  const isUnifiedTeam = applies && eligibility.isUnifiedTeam;
  const isEligible = applies && (!isUnifiedTeam || isOnForUnified);
  useEffect(() => {
    if (isEligible) reportOutcome('team-invite', desktop.logInviteTeammatesExperimentExposure());
  }, [isEligible, desktop]);
  return { placement, isEligible, isUnifiedTeam, open, loadEligibility };
}

const linkRead = { name: 'team-invite-link', copy: text.inviteLinkUnread };

export function useTeamInviteDialog(onLink: (link: Promise<string>) => void) {
  const { teamInvite } = useClient();
  const readLink = async () => {
    const result = await teamInvite.fetchInviteLink();
    if (result.kind !== 'success') throw new Error('There is no link to copy.');
    return result.link;
  };
  const fetchInviteLink = () => onLink(readLink());
  return {
    state: useStore(teamInvite.dialog),
    inviteLink: useStoreRead(linkRead, teamInvite.inviteLink, fetchInviteLink),
    close: teamInvite.close,
    sendInvites: teamInvite.sendInvites,
    fetchInviteLink,
  };
}
