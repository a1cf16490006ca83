import { shownValue } from '../../../foundation/resources/readState.ts';
import { createHostResource, type HostReadDeps } from '../reads/hostReads.ts';
import { withLostWriteCheck } from '../reads/withLostWriteCheck.ts';
import type { TeamStore } from './team.ts';

export type TeamLinkPreviewStore = ReturnType<typeof createTeamLinkPreviewStore>;

/** Whether links to the selected team's Bots show a preview. Once it was asked for, it follows the team. */
export function createTeamLinkPreviewStore(deps: HostReadDeps & { selectedTeam: TeamStore['snapshots'] }) {
  const { desktop, selectedTeam } = deps;
  const setting = createHostResource(deps, {
    domain: 'sharing',
    operation: 'getOrvoBotTeamLinkPreview',
    read: () => desktop.getOrvoBotTeamLinkPreview(),
  });
  /** Key of the team that the value belongs to. */
  let key: string | null = null;
  const selectedKey = () => String(shownValue(selectedTeam.get())?.selectedTeamId ?? 'none');

  const forSelectedTeam = (read: () => Promise<void>) => () => {
    if (key === selectedKey()) return read();
    if (key !== null) setting.reset();
    key = selectedKey();
    return setting.refresh();
  };
  const load = forSelectedTeam(setting.load);
  const stopFollowing = selectedTeam.subscribe(() => {
    if (key !== null) void load();
  });

  return {
    snapshots: setting.snapshots,
    load,
    refresh: forSelectedTeam(setting.refresh),
    async setEnabled(isEnabled: boolean): Promise<void> {
      const loaded = shownValue(setting.snapshots.get());
      if (key !== selectedKey() || loaded?.kind !== 'team') return;
      const { teamId } = loaded;
      await setting.write(() =>
        withLostWriteCheck(
          desktop.setOrvoBotTeamLinkPreview({ teamId, isEnabled }),
          () => desktop.getOrvoBotTeamLinkPreview(),
          (now) => now.kind === 'team' && now.teamId === teamId && now.isEnabled === isEnabled,
        ),
      );
    },
    noteReconnect: () => void setting.heal(),
    reset() {
      key = null;
      setting.reset();
    },
    dispose() {
      stopFollowing();
      setting.dispose();
    },
  };
}
