import type { BoxHostSettings, HostSettingsPatch } from '../../../contracts/coordinator/hostSettings.ts';
import type { Clock } from '../../../foundation/clock.ts';
import type { Demand } from '../../../foundation/edge/portSession.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import { createListeners, type Listeners } from '../../../foundation/ports/listeners.ts';
import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import type { TrackedDesktopSettingsStore } from '../../../main-core/settings/trackedSettingsStore.ts';
import { AccountChangedFailure } from '../../accounts/backend/accountClients.ts';
import type { HostSettingsFence } from '../../accounts/box-settings/boxHostSettings.ts';
import type { CoordinatorMainDataLegs } from '../coordinator/mainDataLegs.ts';
import { runCoordinatorResync } from './coordinatorResync.ts';
import { createLocalToolPermissions, type LocalToolPermissionDeps } from './localToolPermissions.ts';
import { exchangeMcpSettings } from './mcpSettingsExchange.ts';

/** Keeps the settings that box and desktop share the same on both sides. */
export interface HostSettingsSync {
  read(demand: Demand): Promise<BoxHostSettings>;
  /** Null when the box couldn't be reached. Fails when the change was meant for another account's box. */
  push(patch: HostSettingsPatch, fence?: HostSettingsFence): Promise<BoxHostSettings | null>;
  resyncLocalToolPermissions(): Promise<void>;
  /** For a box that is reached again: it may be a new one, or have missed changes. */
  resync(): Promise<void>;
  /**
   * Calls back when this computer and the box agree on what the user told the Bots about their servers, perhaps as it
   * was a while ago.
   */
  onMcpSettingsExchanged: Listeners<[]>['add'];
}

export interface HostSettingsSyncDeps
  extends Omit<LocalToolPermissionDeps, 'settings' | 'reachableBoxOf' | 'readBox' | 'writeBox'> {
  legs: Pick<CoordinatorMainDataLegs, 'legs' | 'backgroundLegs' | 'hasLiveSession' | 'whenLiveSession'>;
  settings: TrackedDesktopSettingsStore;
  /** Scope of the account whose box the coordinator serves. */
  boxAccountScope(): AccountScope | undefined;
  syncWindowFocused(): Promise<void>;
  onResynced(result: { failedSteps: string[]; durationMs: number }): void;
  clock: Clock;
}

const COORDINATOR_TIMEOUT_MS = 10_000;

export function createHostSettingsSync(deps: HostSettingsSyncDeps): HostSettingsSync {
  const { settings, boxAccountScope, clock } = deps;
  const { legs, backgroundLegs, hasLiveSession, whenLiveSession } = deps.legs;
  const launchDeadline = createDeadlinePolicy({
    name: 'host-settings-coordinator',
    timeoutMs: COORDINATOR_TIMEOUT_MS,
    clock,
  });
  const inBackground = {
    readBox: () => backgroundLegs.getHostSettings(),
    writeBox: (patch: HostSettingsPatch) => backgroundLegs.setHostSettings(patch),
  };
  const permissions = createLocalToolPermissions({
    ...deps,
    ...inBackground,
    reachableBoxOf: () => (hasLiveSession() ? boxAccountScope() : undefined),
  });

  const exchanged = createListeners();

  const send = async ({
    localToolPermission,
    localToolPermissionMachineId: machineId,
    ...patch
  }: HostSettingsPatch) => {
    if (localToolPermission === undefined || machineId === undefined) return legs.setHostSettings(patch);
    permissions.note(machineId, null);
    const answer = await legs.setHostSettings({
      ...patch,
      localToolPermission,
      localToolPermissionMachineId: machineId,
    });
    permissions.note(machineId, localToolPermission);
    return answer;
  };

  return {
    read: (demand) => (demand === 'person' ? legs : backgroundLegs).getHostSettings(),
    async push(patch, { expectedAccountScope = boxAccountScope(), isCurrent = () => true } = {}) {
      if (expectedAccountScope === undefined) return null;
      try {
        const machineId = patch.localToolPermissionMachineId ?? (await deps.getMachineId());
        // Much of what a sign-in sets off gets here before the coordinator that it starts is ready.
        await launchDeadline.run(whenLiveSession);
        // Nothing may come between these tests and the call.
        if (boxAccountScope() !== expectedAccountScope)
          throw new AccountChangedFailure('The box now serves another account.');
        if (!isCurrent()) return null;
        return await send({ ...patch, localToolPermissionMachineId: machineId });
      } catch (error) {
        if (error instanceof AccountChangedFailure) throw error;
        reportDesktopEdgeFailure('host-settings', 'push', error);
        return null;
      }
    },
    resyncLocalToolPermissions: permissions.resync,
    async resync() {
      if (boxAccountScope() === undefined) return;
      permissions.forget();
      await runCoordinatorResync({
        steps: [
          {
            name: 'mcp_settings',
            async run() {
              if (await exchangeMcpSettings({ settings, boxAccountScope, ...inBackground })) exchanged.tell();
            },
          },
          { name: 'local_tool_permissions', run: permissions.resync },
          { name: 'window_focus', run: deps.syncWindowFocused },
        ],
        onCompleted: deps.onResynced,
        clock,
      });
    },
    onMcpSettingsExchanged: exchanged.add,
  };
}
