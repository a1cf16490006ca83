import type { Clock } from '../../foundation/clock.ts';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import type { LocalEgressMode } from '../../foundation/model/settings/localEgressMode.ts';
import { createLoadableResource } from '../../foundation/resources/loadableResource.ts';
import { createPollingPolicy } from '../../foundation/timing/polling.ts';
import { createRetryPolicy } from '../../foundation/timing/retry.ts';
import type { PollingRun } from '../../foundation/timing/pollingRun.ts';
import { skipRefusedSettingsWrite } from '../../main-core/settings/unreadableSettings.ts';
import type { DesktopSettingsStore } from '../../main-core/settings/settingsStore.ts';
import type { TeamMemberPolicy } from '../../contracts/host/teams.ts';

export interface TeamAdminSettings {
  memberPolicy: TeamMemberPolicy;
  viewerCanInviteMembers: boolean;
}

/** What the selected team's administrators decide for its members, kept up to date and in force. */
export interface TeamPolicy {
  /** Keeps the policy in force from now on. While it can't be read, the last one stays. */
  start(): void;
  /** Null while it can't be read. */
  load(): Promise<TeamAdminSettings | null>;
  /** Called when the team's policy may have changed, or the team itself. */
  refresh(): Promise<void>;
  /** The account leaves: what was read of its team is forgotten. */
  stop(): void;
  /** Called when nobody is signed in: no team has a say. */
  lift(): void;
}

/** Nothing announces what the administrators forbid, or allow again. */
const REFRESH_MS = 60_000;

export function createTeamPolicy(deps: {
  readTeamAdminSettings(): Promise<TeamAdminSettings>;
  settings: Pick<DesktopSettingsStore, 'getLocalToolPermissionCeiling' | 'setLocalToolPermissionCeiling'>;
  applyLocalEgressMode(mode?: LocalEgressMode): void;
  onPolicyRead(policy: TeamMemberPolicy | null): void;
  /** Called when Bots may do more or less with the user's computers than before. */
  resyncLocalToolPermissions(): Promise<void>;
  clock?: Clock;
}): TeamPolicy {
  const { settings, clock } = deps;
  let isWanted = false;
  const resource = createLoadableResource({
    label: 'Team admin settings',
    // A caller still waiting when the account leaves would ask once more, and bring the rules into force again.
    read: async () => (isWanted ? deps.readTeamAdminSettings() : null),
    clock,
  });
  const refreshes = createPollingPolicy({
    name: 'team-policy-refresh',
    intervalMs: REFRESH_MS,
    retry: createRetryPolicy({
      name: 'team-policy-retry',
      mode: 'until-signal',
      initialDelayMs: 10_000,
      maxDelayMs: REFRESH_MS,
      clock,
    }),
    clock,
  });
  let running: PollingRun | null = null;

  const enforce = (policy: TeamMemberPolicy | null) => {
    const isOtherCeiling = settings.getLocalToolPermissionCeiling() !== policy?.localToolPermissionCeiling;
    try {
      skipRefusedSettingsWrite(
        () => settings.setLocalToolPermissionCeiling(policy?.localToolPermissionCeiling),
        'local-tool-permission-ceiling',
      );
    } catch (error) {
      // The other rules hold all the same.
      reportDesktopEdgeFailure('host-settings', 'local-tool-ceiling', error);
    }
    deps.applyLocalEgressMode(policy?.localEgressMode);
    deps.onPolicyRead(policy);
    if (isOtherCeiling && policy)
      deps
        .resyncLocalToolPermissions()
        .catch((error: unknown) => reportDesktopEdgeFailure('host-settings', 'local-tool-ceiling', error));
  };
  resource.onSettle((state) => {
    if (state.status === 'ready') enforce(state.value.memberPolicy);
  });

  const load = async () => {
    await resource.load();
    const state = resource.snapshots.get();
    return state.status === 'ready' ? state.value : null;
  };
  const refresh = async () => {
    resource.expire();
    if (!(await load())) throw new Error('The team admin settings can’t be read');
  };

  return {
    start() {
      isWanted = true;
      running ??= refreshes.start(refresh);
    },
    load,
    refresh,
    stop() {
      isWanted = false;
      running?.dispose();
      running = null;
      resource.reset();
    },
    lift: () => enforce(null),
  };
}
