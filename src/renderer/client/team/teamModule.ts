import type { AccessGroup } from '../../../contracts/host/botAccess.ts';
import type { TeamMember, TeamMembership } from '../../../contracts/host/teams.ts';
import { deriveCell } from '../../../foundation/resources/deriveCell.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import type { Resource } from '../../../foundation/resources/resource.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import type { ExperimentsMembers } from '../experiments/experimentsModule.ts';
import {
  createFeatureGateSnapshot,
  type FeatureGateSnapshotStore,
} from '../experiments/featureGateSnapshot.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { AlertMembers } from '../notices/alert.ts';
import { createHostResource } from '../reads/hostReads.ts';
import { createKeyedResource, type KeyedResource } from '../reads/keyedResource.ts';
import type { AccountReadings } from '../root/enabledFeatures.ts';
import type { RootPorts } from '../rootPorts.ts';
import { createEntryClaimLedger, type EntryClaimLedger } from './entryClaims.ts';
import { createTeamFallbackNotice, type TeamFallbackNotice } from './fallbackNotice.ts';
import { createTeamStore, type TeamStore } from './team.ts';
import { createTeamInviteStore, type TeamInviteStore } from './teamInvite.ts';
import { createTeamLinkPreviewStore, type TeamLinkPreviewStore } from './teamLinkPreview.ts';
import { createTeamPolicyStore, type TeamPolicyStore } from './teamPolicy.ts';

export interface TeamMembers {
  team: TeamStore;
  teamInvite: TeamInviteStore;
  teamPolicy: TeamPolicyStore;
  teamBotLinkPreview: TeamLinkPreviewStore;
  teamMemberships: Pick<Resource<TeamMembership[]>, 'snapshots' | 'load' | 'refresh'>;
  /** Members by the team's id. */
  teamMembers: Pick<KeyedResource<readonly TeamMember[]>, 'snapshotsFor' | 'watch' | 'reread'>;
  teamGroups: Pick<KeyedResource<readonly AccessGroup[]>, 'snapshotsFor' | 'watch' | 'reread'>;
  entryClaims: EntryClaimLedger;
  featureGateSnapshot: FeatureGateSnapshotStore;
}

export function createTeamModule(
  deps: ModuleDeps & AlertMembers & ExperimentsMembers,
): ClientModule<TeamMembers, RootPorts & { teamFallbackNotice: TeamFallbackNotice }> {
  const { desktop, registry } = deps;
  const teamFallbackNotice = createTeamFallbackNotice(deps);
  const team = createTeamStore(deps, teamFallbackNotice.noteFallback);
  const teamPolicy = createTeamPolicyStore(deps);
  const teamInvite = createTeamInviteStore(deps);
  const teamBotLinkPreview = createTeamLinkPreviewStore({ ...deps, selectedTeam: team.snapshots });
  const teamMemberships = createHostResource<TeamMembership[]>(deps, {
    domain: 'team',
    operation: 'listMivrenTeamMemberships',
    // Views offer other things until the teams are known, so the known ones stay while they are read again.
    quietRevalidation: { isSameValue: structuralEquals },
    read: () => desktop.listMivrenTeamMemberships(),
  });
  const teamMembers = createKeyedResource({
    name: 'team-members',
    lifetime: 'watched',
    clock: deps.clock,
    read: (teamId) => desktop.listMivrenTeamMembers({ teamId: Number(teamId) }),
  });
  const teamGroups = createKeyedResource({
    name: 'team-groups',
    lifetime: 'watched',
    clock: deps.clock,
    read: (teamId) => desktop.listMivrenTeamGroups({ teamId: Number(teamId) }),
  });
  const entryClaims = createEntryClaimLedger(registry);
  const featureGateSnapshot = createFeatureGateSnapshot({ ...deps, team });

  const readings = deriveCell(
    [team.snapshots, teamMemberships.snapshots, teamPolicy.snapshots],
    (): AccountReadings => {
      const isInTeam = typeof shownValue(team.snapshots.get())?.selectedTeamId === 'number';
      const teams = shownValue(teamMemberships.snapshots.get());
      return withoutAbsent({
        hasTeam: isInTeam || (teams && teams.length > 0),
        mayGrantToOutsiders: shownValue(teamPolicy.snapshots.get())?.teamBotSharingAllowed,
      });
    },
  );

  return {
    members: {
      team,
      teamInvite,
      teamPolicy,
      teamBotLinkPreview,
      teamMemberships,
      teamMembers,
      teamGroups,
      entryClaims,
      featureGateSnapshot,
    },
    ports: {
      teamFallbackNotice,
      featureReadings: readings.snapshots,
      noteTeamChanged(change) {
        team.ingestChanged(change);
        // The host also announces a team while its account leaves.
        if (change.kept || deps.session.accountSlot.get() === null) return;
        teamPolicy.noteTeamChanged();
        teamInvite.noteTeamChanged();
        void teamMemberships.refresh();
      },
      healFailedReads: team.noteWindowFocus,
    },
    lifecycle: combineLifecycles(
      teamFallbackNotice,
      teamPolicy,
      teamInvite,
      // Listed before the team, since it would take the team's reset for a change.
      teamBotLinkPreview,
      team,
      {
        ...teamMemberships,
        connect: () => void teamMemberships.load(),
        noteReconnect: () => void teamMemberships.heal(),
        // People join and leave teams on the web, and nobody tells the app.
        noteWindowFocus: () => void teamMemberships.refresh(),
      },
      teamMembers,
      teamGroups,
      entryClaims,
      featureGateSnapshot,
      readings,
      desktop.subscribe({ 'team-member-policy-changed': teamPolicy.ingestChanged }),
    ),
  };
}
