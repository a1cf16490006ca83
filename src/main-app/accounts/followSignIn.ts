import type { AuthStatus } from '../../contracts/host/authStatus.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import type { Telemetry } from '../telemetry/telemetry.ts';
import type { AccountAdmission } from './accountAdmission.ts';
import type { AccountRuntime } from './accountRuntime.ts';
import type { InformedAccountTracker } from './accountTracker.ts';
import type { TambMivrenAuthService } from './auth/authService.ts';
import { describeRestoredSignIn } from './auth/reports/restoredSignIn.ts';
import { reportSignIn } from './auth/reports/signInReports.ts';
import type { ExperimentsService } from './experiments/experimentsService.ts';
import type { MachineRegistrationGate } from './machineRegistration.ts';
import type { TeamSelection } from './selected-team/wireSelectedTeam.ts';

/** Lets each part that depends on the sign-in hear of it in the right order. */
export function followSignIn(deps: {
  auth: Pick<TambMivrenAuthService, 'getStatus' | 'getSelectedTeamId'>;
  admission: Pick<AccountAdmission, 'subscribe'>;
  experiments: ExperimentsService;
  teams: Pick<TeamSelection, 'noteTeamSelectionAuthStatus' | 'refreshTeamSelection'>;
  tracker: Pick<InformedAccountTracker, 'observe'>;
  runtime: Pick<AccountRuntime, 'observe'>;
  machines: Pick<MachineRegistrationGate, 'observe'>;
  pushSelectedTeamToBox(): Promise<unknown>;
  telemetry: Pick<Telemetry, 'recordSignIn'>;
  emitToPages: HostCore['emitToPages'];
}): void {
  const { auth, experiments, teams, runtime } = deps;
  let current: AuthStatus = { kind: 'logging-in' };
  let isRestoring = true;
  deps.admission.subscribe((status) => {
    const isSettled = current.kind === 'logging-in' && status.kind !== 'logging-in';
    current = status;
    experiments.noteAuthStatus(status);
    teams.noteTeamSelectionAuthStatus(status);
    // Pages must know before the rest tells them anything for this account. Those that still showed the last one would
    // take it for theirs.
    deps.emitToPages('mivren-auth-status-changed', status);
    deps.tracker.observe(status);
    runtime.observe(status);
    deps.machines.observe(status);
    if (isSettled) void deps.pushSelectedTeamToBox();
    // Only the first settled status is that of a restored sign-in.
    if (isSettled && isRestoring)
      void describeRestoredSignIn(auth).then((event) => reportSignIn(deps.telemetry, event));
    if (isSettled) isRestoring = false;
  });

  let wasPending = true;
  experiments.subscribe(() => {
    const isPending = experiments.isAuthenticatedBootstrapPending();
    // What had to wait for the account's gates goes on now.
    if (wasPending && !isPending) {
      runtime.observe(current);
      teams.refreshTeamSelection();
    }
    wasPending = isPending;
  });
}
