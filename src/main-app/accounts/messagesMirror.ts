import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import { skipRefusedSettingsWrite } from '../../main-core/settings/unreadableSettings.ts';
import type { DesktopSettingsStore } from '../../main-core/settings/settingsStore.ts';
import type { ExperimentsService } from './experiments/experimentsService.ts';
import type { SyncHostSettingsToBox } from './box-settings/boxHostSettings.ts';

/** Keeps settings and box in step with what the account allows of Messages on this computer. */
export interface MessagesMirror {
  /** Returns a check of whether this claim is still the newest. Only the newest writer may write. */
  claimMessagesEnabledMirror(): () => boolean;
  /** Writes nothing once `isWanted` says no. */
  mirror(accountSlot: string, isWanted: () => boolean): Promise<void>;
}

export function createMessagesMirror(deps: {
  /** Null while nobody can say. What the user has chosen then stays as it is. */
  hasMessagesTools(): Promise<boolean | null>;
  readMessagesEnabled(accountSlot: string): Promise<boolean | null>;
  settings: Pick<DesktopSettingsStore, 'getMessagesEnabled' | 'setMessagesEnabled'>;
  syncHostSettingsToBox: SyncHostSettingsToBox;
}): MessagesMirror {
  let newest = {};
  const report = (error: unknown) => reportDesktopEdgeFailure('host-settings', 'messages-enable', error);

  return {
    claimMessagesEnabledMirror() {
      const claim = {};
      newest = claim;
      return () => claim === newest;
    },
    async mirror(accountSlot, isWanted) {
      try {
        const messagesEnabled =
          (await deps.hasMessagesTools()) && (await deps.readMessagesEnabled(accountSlot));
        if (messagesEnabled === null || !isWanted()) return;
        // Only a real change is written: turning it off may replace a file that can't be read.
        if (deps.settings.getMessagesEnabled() !== messagesEnabled)
          skipRefusedSettingsWrite(
            () => deps.settings.setMessagesEnabled(messagesEnabled),
            'messages-enablement-mirror',
          );
        await deps.syncHostSettingsToBox({ messagesEnabled }, { isCurrent: isWanted });
      } catch (error) {
        report(error);
      }
    },
  };
}

/** Null while the account's gates aren't known. */
export async function readMessagesToolsGate(experiments: ExperimentsService): Promise<boolean | null> {
  await experiments.whenReady();
  return experiments.isAuthenticatedBootstrapPending()
    ? null
    : experiments.checkFeatureGate('tamb_messages_tools', { disableExposureLog: true });
}
