import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import type { HostSettingsSync } from '../../box/settings/hostSettingsSync.ts';
import { confirmedFieldPush, type FieldPush } from './confirmedFieldPush.ts';

export interface ScheduledPush extends Omit<FieldPush, 'sync' | 'isCurrent'> {
  /** Called before each run, also before a repeated one. */
  beforeEachRun?(): void;
}

/**
 * Only the latest push for an account and key counts: an earlier one stops at its next check. The latest one
 * that couldn't land is kept, and runs again when that account's box connects; while that box is connected
 * and only fails, also after a growing wait.
 */
export interface HostSettingsPushScheduler {
  push(scope: AccountScope | undefined, key: string, push: ScheduledPush): Promise<void>;
  replayForActiveAccount(): void;
  retire(scope: AccountScope | undefined, key: string): void;
}

export const REPLAY_WAITS = {
  name: 'host-settings-replay',
  mode: 'until-signal',
  initialDelayMs: 10_000,
  maxDelayMs: 120_000,
} as const;

export function createHostSettingsPushScheduler(deps: {
  boxAccountScope(): AccountScope | undefined;
  syncHostSettingsToBox: HostSettingsSync['push'];
  replayWait: FieldPush['wait'];
}): HostSettingsPushScheduler {
  const { boxAccountScope } = deps;
  const latest = new Map<AccountScope, Map<string, { replay?(): void }>>();

  const push = async (scope: AccountScope | undefined, key: string, scheduled: ScheduledPush, round = 1) => {
    if (scope === undefined) return;
    scheduled.beforeEachRun?.();
    const run: { replay?(): void } = {};
    const runs = latest.get(scope) ?? new Map<string, typeof run>();
    latest.set(scope, runs.set(key, run));
    const isLatest = () => runs.get(key) === run;

    const end = await confirmedFieldPush({
      ...scheduled,
      sync: (patch) =>
        deps.syncHostSettingsToBox(patch, { expectedAccountScope: scope, isCurrent: isLatest }),
      isCurrent: () => isLatest() && boxAccountScope() === scope,
    });
    if (end === 'landed') return;
    const replay = () => void push(scope, key, scheduled, round + 1).catch(scheduled.reportAttemptFailure);
    run.replay = replay;
    if (end !== 'exhausted') return;
    void deps.replayWait.schedule(round).elapsed.then(() => {
      if (isLatest() && boxAccountScope() === scope) replay();
    });
  };

  return {
    push,
    replayForActiveAccount() {
      const scope = boxAccountScope();
      const runs = scope === undefined ? undefined : latest.get(scope);
      for (const { replay } of Array.from(runs?.values() ?? [])) replay?.();
    },
    retire(scope, key) {
      if (scope !== undefined) latest.get(scope)?.delete(key);
    },
  };
}
