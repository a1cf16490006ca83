import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import type { SelectedTeams } from '../auth/credentials/selectedTeam.ts';
import type { SyncHostSettingsToBox } from '../box-settings/boxHostSettings.ts';

/** `push-skipped`: a newer push is on its way, or the team can't be told now. */
export type PushOutcome = 'pushed' | 'push-skipped' | 'push-failed';

/** Tells the box in which team the user works. Only the newest push goes out. */
export function createSelectedTeamPush(syncHostSettingsToBox: SyncHostSettingsToBox) {
  let newest = 0;
  return async (auth: Pick<SelectedTeams, 'getSelectedTeamSnapshot'>): Promise<PushOutcome> => {
    const push = ++newest;
    const isCurrent = () => push === newest;
    let leg = 'read';
    try {
      const snapshot = await auth.getSelectedTeamSnapshot();
      if (!isCurrent() || snapshot.kind === 'keep') return 'push-skipped';
      leg = 'push';
      const { teamId, accountScope } = snapshot.kind === 'replace' ? snapshot : {};
      const isReplaced = teamId !== undefined && accountScope !== undefined;
      const settings = await syncHostSettingsToBox(
        { selectedTeam: isReplaced ? { teamId, accountScope } : null },
        { isCurrent, ...(accountScope && { expectedAccountScope: accountScope }) },
      );
      return settings ? 'pushed' : 'push-failed';
    } catch (error) {
      reportDesktopEdgeFailure('host-settings', leg, error);
      return 'push-failed';
    }
  };
}
