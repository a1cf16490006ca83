import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { accountScopeOfToken } from '../../../foundation/model/accounts/accountScope.ts';
import type { EmitToPages } from '../../../main-core/windows/pageEvents.ts';
import type { Telemetry } from '../../telemetry/telemetry.ts';
import type { TambMivrenAuthService } from '../auth/authService.ts';
import { reportSignIn } from '../auth/reports/signInReports.ts';
import { backendAccessForSlot } from '../backend/accountClients.ts';
import type { BackendAccess, FeatureGates } from '../backend/backendAccess.ts';
import { classifyAccessRefusal } from '../backend/connectErrors.ts';
import { fetchAccessFlags } from '../account-data/accessFlags.ts';
import { accessForTeam } from '../account-data/dashboard.ts';
import { fetchTeamMemberships } from '../account-data/teams.ts';
import type { PushOutcome } from './pushSelectedTeam.ts';
import type { SelectedTeamPorts } from './selectedTeamPorts.ts';

const SCOPE_GATE = 'orvo_bot_user_team_scope';

/** Where the team selection meets the sign-in, the backend, the box and the pages. */
export function selectedTeamPorts(deps: {
  auth: TambMivrenAuthService;
  access: BackendAccess;
  gates: FeatureGates;
  isScopeGateKnown(): boolean;
  pushSelectedTeamToBox(): Promise<PushOutcome>;
  refreshTeamPolicy(): Promise<void>;
  noteTeamChanged(): void;
  emitToPages: EmitToPages;
  telemetry: Pick<Telemetry, 'recordSignIn'>;
}): SelectedTeamPorts {
  const { auth, access, gates } = deps;
  const inTeam = (slot: string, teamId: number) => accessForTeam(backendAccessForSlot(access, slot), teamId);
  return {
    async readAccountScope() {
      if ((await auth.getStatus()).kind !== 'logged-in') return undefined;
      return accountScopeOfToken({ accessToken: await auth.getValidAccessToken() });
    },
    readSelectedTeamId: auth.getSelectedTeamIdForAccountScope,
    writeSelectedTeamId: auth.setSelectedTeamId,
    fetchMemberships: ({ slot, pickedTeamId }) =>
      fetchTeamMemberships(
        pickedTeamId === null ? backendAccessForSlot(access, slot) : inTeam(slot, pickedTeamId),
      ),
    async readTeamAccess({ slot, teamId }) {
      try {
        await fetchAccessFlags(inTeam(slot, teamId));
        return true;
      } catch (error) {
        if (classifyAccessRefusal(error)) return false;
        throw error;
      }
    },
    readScopeGateOn() {
      if (!deps.isScopeGateKnown()) return 'unread';
      return gates.checkFeatureGate(SCOPE_GATE, { disableExposureLog: true }) ? 'on' : 'off';
    },
    exposeScopeGate: () => void gates.checkFeatureGate(SCOPE_GATE),
    resyncHostMirror: async () => (await deps.pushSelectedTeamToBox()) === 'pushed',
    reloadAccount: deps.refreshTeamPolicy,
    onChange(change) {
      if (!change.kept) deps.noteTeamChanged();
      deps.emitToPages('mivren-team-changed', change);
    },
    onProblem: (leg, error) => reportDesktopEdgeFailure('selected-team', leg, error),
    onResolved: (outcome) => reportSignIn(deps.telemetry, { phase: 'team_state', outcome }),
  };
}
