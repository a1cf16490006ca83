import type { TeamMemberPolicy } from '../../../contracts/host/teams.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { createHostResource, type HostReadDeps } from '../reads/hostReads.ts';

/** Without a team nothing is limited, except what a team has to allow. */
const WITHOUT_A_TEAM: TeamMemberPolicy = {
  localEgressMode: 'member',
  agentEmailAllowed: false,
  teamBotSharingAllowed: true,
  autoReviewTeamEnforced: false,
  autoReviewTeamRules: { allowInstructions: [], blockInstructions: [] },
  autoReviewRulesInEffect: { kind: 'none' },
};

export type TeamPolicyStore = ReturnType<typeof createTeamPolicyStore>;

export function createTeamPolicyStore(deps: HostReadDeps) {
  const { snapshots, load, refresh, heal, ingest, reset, dispose } = createHostResource<TeamMemberPolicy>(
    deps,
    {
      domain: 'permissions',
      operation: 'getTeamMemberPolicy',
      read: async () => (await deps.desktop.getTeamMemberPolicy()) ?? WITHOUT_A_TEAM,
      quietRevalidation: { isSameValue: structuralEquals },
    },
  );
  return {
    snapshots,
    connect: load,
    load,
    refresh,
    ingestChanged: (policy: TeamMemberPolicy | null) => ingest(policy ?? WITHOUT_A_TEAM),
    noteTeamChanged() {
      reset();
      void refresh();
    },
    noteReconnect: heal,
    reset,
    dispose,
  };
}
