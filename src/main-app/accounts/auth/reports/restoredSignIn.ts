import { reportDesktopEdgeFailure } from '../../../../foundation/errors/edgeFailures.ts';
import type { TambMivrenAuthService } from '../authService.ts';
import type { SignInEvent } from './signInReports.ts';

/** What had become of an earlier run's sign-in when the app started. */
export async function describeRestoredSignIn(
  service: Pick<TambMivrenAuthService, 'getStatus' | 'getSelectedTeamId'>,
): Promise<SignInEvent> {
  const kind = await service.getStatus().then(
    (status) => status.kind,
    () => 'logging-in' as const,
  );
  if (kind !== 'logged-in')
    return { phase: 'restore', outcome: kind === 'logged-out' ? 'logged_out' : 'unsettled' };
  const result = await service.getSelectedTeamId().then(
    (teamId) => (teamId === undefined ? 'team_missing' : 'team_present'),
    (error: unknown) => {
      reportDesktopEdgeFailure('mivren-auth', 'selected-team-read', error);
      return 'team_unreadable' as const;
    },
  );
  return { phase: 'restore', outcome: 'restored', result };
}
