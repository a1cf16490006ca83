import type { AccountScope } from '../../foundation/model/accounts/accountScope.ts';
import type { TrackedDesktopSettingsStore } from '../../main-core/settings/trackedSettingsStore.ts';
import { AccountChangedFailure } from './backend/accountClients.ts';

/** The account that some work was begun for. Ask it again after each `await`. */
export interface FencedAccount {
  /** Undefined when nobody was signed in. */
  scope: AccountScope | undefined;
  /** Stays true when the account comes back, since all that belonged to it was put away meanwhile. */
  hasLeft(): boolean;
  /** Fails once it has left. */
  requireHere(): void;
}

export type FencingSettings = Pick<
  TrackedDesktopSettingsStore,
  'getActiveAccountScope' | 'getAccountGeneration'
>;

export function fenceAccount(settings: FencingSettings): FencedAccount {
  const generation = settings.getAccountGeneration();
  const hasLeft = () => settings.getAccountGeneration() !== generation;
  return {
    scope: settings.getActiveAccountScope(),
    hasLeft,
    requireHere() {
      if (hasLeft()) throw new AccountChangedFailure();
    },
  };
}
