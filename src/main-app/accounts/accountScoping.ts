import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import { accountScopeOfPrincipal } from '../../foundation/model/accounts/accountScope.ts';
import { skipRefusedSettingsWrite } from '../../main-core/settings/unreadableSettings.ts';
import type { DesktopSettingsStore } from '../../main-core/settings/settingsStore.ts';
import type { BindingOutcome, EnvDescriptorAccountBindings } from './environmentBindings.ts';

export interface SignInFacts {
  /** Whether the account was signed in already when the app started. */
  isRestored: boolean;
}

/** Gives each account its own settings, once it may use what lies on this computer. */
export interface AccountScoping {
  authorizeAndScopeAccount(accountSlot: string, facts: SignInFacts): BindingOutcome;
  /** Called when nobody is signed in. The account finds its settings again when it comes back. */
  parkAccount(): void;
}

export function createAccountScoping(deps: {
  /** Only for an environment whose box keeps its data on this computer. */
  environment: {
    bindings: EnvDescriptorAccountBindings;
    descriptorUrl: string;
    allowRebind: boolean;
    hasExistingDurableData(): boolean;
  } | null;
  settings: Pick<DesktopSettingsStore, 'getActiveAccountScope' | 'scopeToAccount' | 'parkAccountScope'>;
  /** The local copy of what one account has answered must not reach the next one's box. */
  abandonForeignOnboardingMirror(): void;
}): AccountScoping {
  const { environment, settings } = deps;

  const write = (change: () => void) => {
    const refusal = skipRefusedSettingsWrite(change, 'account-scope');
    if (refusal) reportDesktopEdgeFailure('host-settings', 'write', refusal);
  };

  return {
    authorizeAndScopeAccount(accountSlot, { isRestored }) {
      const outcome = environment
        ? environment.bindings.authorize({ ...environment, accountSlot, allowExistingDataClaim: isRestored })
        : 'bound';
      if (outcome !== 'bound') return outcome;
      const scope = accountScopeOfPrincipal({ principal: accountSlot });
      const active = settings.getActiveAccountScope();
      if (active !== undefined && active !== scope) deps.abandonForeignOnboardingMirror();
      write(() => settings.scopeToAccount(scope));
      return outcome;
    },
    parkAccount() {
      // What was chosen while nobody was signed in waits for the first account.
      if (settings.getActiveAccountScope() === undefined) return;
      deps.abandonForeignOnboardingMirror();
      write(settings.parkAccountScope);
    },
  };
}
