import type { AccountHostSettings } from '../../../contracts/coordinator/hostSettings.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { brandLiteralEnum } from '../../../foundation/log/telemetryValues.ts';
import { createListeners } from '../../../foundation/ports/listeners.ts';
import { skipRefusedSettingsWrite } from '../../../main-core/settings/unreadableSettings.ts';
import type { DesktopSettingsStore } from '../../../main-core/settings/settingsStore.ts';
import { CLIENT_PERSISTENCE_EVENT } from '../../../contracts/host/telemetry/events/clientHealth.ts';
import type { Telemetry } from '../../telemetry/telemetry.ts';
import type { SyncHostSettingsToBox } from './boxHostSettings.ts';
import { createHostSettingsField, type HostSettingsField } from './hostSettingsField.ts';

export interface OnboardingSeen {
  onboardingSeen: HostSettingsField<AccountHostSettings, boolean>;
  onTransportConnected(): void;
  /** Called at every connection from now on. */
  onBoxConnected(fn: () => void): () => void;
  setBoxStreamLive(isLive: boolean): void;
  onAccountDeparted(): void;
}

/** Whether the user has been shown around, which the desktop must know before the box can answer. */
export function onboardingSeenField(deps: {
  settings: Pick<
    DesktopSettingsStore,
    'getActiveAccountScope' | 'getHasSeenOnboarding' | 'setHasSeenOnboarding' | 'clearHasSeenOnboarding'
  >;
  readHostSettings(): Promise<AccountHostSettings>;
  syncHostSettingsToBox: SyncHostSettingsToBox;
  telemetry: Pick<Telemetry, 'record'>;
}): OnboardingSeen {
  const { settings } = deps;
  const connections = createListeners();
  let isReadable = false;

  const ofThisAccount = (record: AccountHostSettings): AccountHostSettings => {
    const { hasSeenOnboardingAccountScope: scope, hasSeenOnboarding: _theirs, ...others } = record;
    const isOurs = !scope || scope === settings.getActiveAccountScope();
    return isOurs ? record : { ...others, hasSeenOnboardingAccountScope: null };
  };

  const onboardingSeen = createHostSettingsField({
    field: 'hasSeenOnboarding',
    port: {
      isReadable: () => isReadable,
      read: async () => ofThisAccount(await deps.readHostSettings()),
      async write(change) {
        const scope = settings.getActiveAccountScope();
        const record = await deps.syncHostSettingsToBox(
          { ...change, hasSeenOnboardingAccountScope: scope ?? null },
          scope && { expectedAccountScope: scope },
        );
        return record ? ofThisAccount(record) : null;
      },
      onReadFailure: (error) => reportDesktopEdgeFailure('host-settings', 'read', error),
    },
    mirror: {
      read: settings.getHasSeenOnboarding,
      // If this write is refused, the box still takes the answer.
      write: (hasSeen) =>
        void skipRefusedSettingsWrite(() => settings.setHasSeenOnboarding(hasSeen), 'onboarding-seen'),
    },
  });

  const absorb = async () => {
    if ((await onboardingSeen.absorbFromBox()) !== 'repainted') return;
    deps.telemetry.record(CLIENT_PERSISTENCE_EVENT, 'info', {
      op: brandLiteralEnum('writeback'),
      outcome: brandLiteralEnum('ok'),
      slice: brandLiteralEnum('host-settings.onboarding'),
    });
  };

  return {
    onboardingSeen,
    onTransportConnected() {
      isReadable = true;
      absorb().catch((error: unknown) => reportDesktopEdgeFailure('host-settings', 'read', error));
      connections.tell();
    },
    onBoxConnected: connections.add,
    setBoxStreamLive(isLive) {
      isReadable = isLive;
    },
    onAccountDeparted() {
      onboardingSeen.abandonInFlight();
      const refusal = skipRefusedSettingsWrite(settings.clearHasSeenOnboarding, 'onboarding-seen');
      if (refusal) reportDesktopEdgeFailure('host-settings', 'clear', refusal);
    },
  };
}
