import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { detectTimeZone } from '../../../foundation/model/settings/detectTimeZone.ts';
import { createPendingEpochCounter } from '../../../foundation/model/settings/pendingEpochCounter.ts';
import { skipRefusedSettingsWrite } from '../../../main-core/settings/unreadableSettings.ts';
import type { DesktopSettingsStore } from '../../../main-core/settings/settingsStore.ts';
import { fenceAccount, type FencingSettings } from '../../accounts/accountFence.ts';
import type { McpSettingsClient } from '../clients/mcpSettings.ts';
import type { TimeZoneState } from '../../../contracts/host/desktopSettings.ts';
import type { BoxPreferencesPort } from './boxPreferences.ts';
import { createHostSettingsPushQueue, HostSettingsUnansweredError } from './pushQueue.ts';

/** The time zone that the user's Bots go by. */
export interface TimeZoneChoice {
  read(): TimeZoneState;
  choose(timeZone: string | null): Promise<TimeZoneState>;
  /** For an account that has just come: it may have chosen on another device. */
  reconcile(): Promise<void>;
  /** Tries again what failed while the box or the backend was out of reach. */
  noteBoxReached(): Promise<void>;
}

export function createTimeZoneChoice(deps: {
  settings: FencingSettings &
    Pick<
      DesktopSettingsStore,
      | 'getUserTimeZoneOverride'
      | 'setUserTimeZoneOverride'
      | 'getUserTimeZoneOverrideInBox'
      | 'setUserTimeZoneOverrideInBox'
    >;
  mcpSettings: McpSettingsClient;
  box: Pick<BoxPreferencesPort, 'push'>;
  onChanged(state: TimeZoneState): void;
}): TimeZoneChoice {
  const { settings, box } = deps;
  const choices = createPendingEpochCounter();
  let isSettled = false;
  let running: Promise<void> = Promise.resolve();

  const read = () => ({
    detected: detectTimeZone(),
    override: settings.getUserTimeZoneOverride() ?? null,
  });
  const keep = (timeZone: string | null) => {
    settings.setUserTimeZoneOverride(timeZone);
    deps.onChanged(read());
  };
  const noteInBox = (timeZone: string) => {
    if (timeZone !== settings.getUserTimeZoneOverrideInBox())
      skipRefusedSettingsWrite(() => settings.setUserTimeZoneOverrideInBox(timeZone), 'time-zone-in-box');
  };
  const queue = createHostSettingsPushQueue(async () => {
    const expectedAccountScope = settings.getActiveAccountScope();
    if (expectedAccountScope === undefined) return;
    const { detected, override } = read();
    const answer = await box.push(
      { ...(detected && { userTimeZone: detected }), userTimeZoneOverride: override ?? '' },
      { expectedAccountScope },
    );
    if (!answer) throw new HostSettingsUnansweredError('The box hasn’t answered');
    if (settings.getActiveAccountScope() === expectedAccountScope) noteInBox(override ?? '');
  });
  /** The user has chosen here since the box last heard of it. */
  const isNewer = () => {
    const inBox = settings.getUserTimeZoneOverrideInBox();
    return inBox !== undefined && inBox !== (read().override ?? '');
  };
  const reported = async (run: () => Promise<void>) => {
    try {
      await run();
    } catch (error) {
      reportDesktopEdgeFailure('host-settings', 'write', error);
    }
  };

  const reconcile = () =>
    (running = reported(async () => {
      isSettled = false;
      // Pages still show what the last account had chosen.
      deps.onChanged(read());
      const before = choices.snapshot();
      const account = fenceAccount(settings);
      const { userTimeZoneOverride: onServer } = await deps.mcpSettings.read();
      if (choices.isStale(before) || account.hasLeft()) return;
      if (onServer !== null && !isNewer()) {
        // This was taken over, not chosen here: the next choice made elsewhere replaces it, though the box may not know
        // it yet.
        noteInBox(onServer);
        if (onServer !== (read().override ?? '')) keep(onServer);
      }
      await queue.push();
      isSettled = !account.hasLeft();
    }));

  return {
    read,
    async choose(timeZone) {
      // Notes what was there before, so that a first choice can be told from the backend's.
      noteInBox(settings.getUserTimeZoneOverrideInBox() ?? read().override ?? '');
      keep(timeZone);
      const { hasLeft } = fenceAccount(settings);
      const edit = { stillOwned: () => !hasLeft(), decide: choices.begin() };
      // The choice holds on this computer already, the box may take its time, and the queue reports what fails.
      queue.push(edit).catch(() => (isSettled = false));
      return read();
    },
    reconcile,
    async noteBoxReached() {
      await running;
      if (!isSettled) await reconcile();
    },
  };
}
