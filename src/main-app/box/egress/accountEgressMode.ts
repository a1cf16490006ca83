import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import {
  type LocalEgressMode,
  tambLocalEgressAllowedOfMode,
  tambLocalEgressForcedOnOfMode,
} from '../../../foundation/model/settings/localEgressMode.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { skipRefusedSettingsWrite } from '../../../main-core/settings/unreadableSettings.ts';
import type { DesktopSettingsStore } from '../../../main-core/settings/settingsStore.ts';

/** Whether this computer may, or must, be the box's way out, as the account's team decides. */
export interface AccountEgressMode {
  mode(): LocalEgressMode;
  isAllowed(): boolean;
  isForcedOn(): boolean;
  subscribe(fn: () => void): () => void;
  /** Called when another account's settings have come into force. */
  publish(): void;
  /** Without a mode, no team has a say. A ban holds even if it can't be stored. */
  apply(mode?: LocalEgressMode): void;
}

export function createAccountEgressMode(
  settings: Pick<DesktopSettingsStore, 'getActiveAccountScope' | 'getLocalEgressMode' | 'setLocalEgressMode'>,
): AccountEgressMode {
  /** Bans that couldn't be written to the file. One without a scope counts for everybody. */
  const heldBans = new Set<AccountScope | undefined>();

  const isBanHeld = () => {
    if (heldBans.size === 0) return false;
    try {
      const scope = settings.getActiveAccountScope();
      return scope === undefined || heldBans.has(scope) || heldBans.has(undefined);
    } catch {
      return true;
    }
  };
  const mode = (): LocalEgressMode =>
    isBanHeld() ? 'always_off' : (settings.getLocalEgressMode() ?? 'member');
  const published = createCell(mode());
  const publish = () => published.set(mode());

  return {
    mode,
    isAllowed: () => tambLocalEgressAllowedOfMode(mode()),
    isForcedOn: () => tambLocalEgressForcedOnOfMode(mode()),
    subscribe: published.subscribe,
    publish,
    apply(next) {
      let scope: AccountScope | undefined;
      let isStored = false;
      try {
        scope = settings.getActiveAccountScope();
        isStored = !skipRefusedSettingsWrite(() => settings.setLocalEgressMode(next), 'local-egress-policy');
      } finally {
        if (isStored) for (const key of [scope, undefined]) heldBans.delete(key);
        else if (next === 'always_off') heldBans.add(scope);
        publish();
      }
    },
  };
}
