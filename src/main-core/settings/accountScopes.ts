import type { AccountScope } from '../../foundation/model/accounts/accountScope.ts';
import type { ReviewInstructions } from '../../contracts/host/desktopSettings.ts';
import { ownMember } from '../../foundation/validate/records.ts';
import { noReviewInstructions, normalizeReviewInstructions } from './botSettings.ts';
import type { SettingsFile } from './settingsFile.ts';
import {
  type AccountSettings,
  accountSettingsOf,
  type SettingsRecord,
  withAccountSettings,
} from './settingsRecord.ts';

export interface McpInstructions {
  byServerId: Readonly<Record<string, string>>;
  byName: Readonly<Record<string, string>>;
}

type Scope = AccountScope | undefined;

/** Each account finds its own settings when it comes back. Those made while nobody was signed in go to the first. */
export const accountScopes = ({ read, update }: SettingsFile) => {
  /** Who is signed in must be known without a file too, since most calls are for that account alone. */
  const turnTo = (change: Parameters<typeof update>[0]) => update(change, { held: 'owed' });
  /** The account that took over the signed-out settings. Callers that still ask for those get this account's. */
  let signedOutHeir: Scope;

  const ownerOf = (settings: SettingsRecord, scope: Scope): Scope =>
    scope === undefined && settings.activeAccountScope !== undefined ? signedOutHeir : scope;

  const settingsOf = (settings: SettingsRecord, scope: Scope): AccountSettings | undefined => {
    const owner = ownerOf(settings, scope);
    if (owner === settings.activeAccountScope) return accountSettingsOf(settings);
    return owner && parkedOf(settings, owner);
  };
  const accountScopedSettingsFor = (scope?: AccountScope) => settingsOf(read(), scope);

  const updateAccountScope = (scope: Scope, change: (account: AccountSettings) => AccountSettings) =>
    update((settings) => {
      const owner = ownerOf(settings, scope);
      const account = settingsOf(settings, scope);
      if (!account) return null;
      if (owner === undefined || owner === settings.activeAccountScope)
        return withAccountSettings(settings, change(account));
      return { ...settings, accountScopes: { ...settings.accountScopes, [owner]: change(account) } };
    });

  const cleared = (settings: SettingsRecord): SettingsRecord => ({
    ...withAccountSettings(settings, {}),
    activeAccountScope: undefined,
  });

  return {
    getActiveAccountScope: () => read().activeAccountScope as Scope,

    scopeToAccount(scope: AccountScope) {
      let heir = signedOutHeir;
      const change = (settings: SettingsRecord): SettingsRecord | null => {
        const { activeAccountScope: active, accountScopes } = settings;
        const onboarding = onboardingOf(settings, scope);
        if (active === scope) {
          const isKnown = onboarding.hasSeenOnboardingAccountScope === settings.hasSeenOnboardingAccountScope;
          return isKnown ? null : { ...settings, ...onboarding };
        }
        const parked = parkedOf(settings, scope);
        const { [scope]: _taken, ...others } = accountScopes;
        if (active === undefined) heir = parked ? undefined : scope;
        else others[active] = accountSettingsOf(settings);
        const takesOver = active === undefined && !parked;
        return {
          ...(takesOver ? settings : withAccountSettings(settings, parked ?? {})),
          ...onboarding,
          activeAccountScope: scope,
          accountScopes: others,
        };
      };
      try {
        turnTo(change);
      } finally {
        signedOutHeir = heir;
      }
    },
    clearAccountScope: () => turnTo(cleared),
    parkAccountScope: () =>
      turnTo((settings) => {
        const { activeAccountScope: active, accountScopes } = settings;
        if (active === undefined) return cleared(settings);
        return {
          ...cleared(settings),
          accountScopes: { ...accountScopes, [active]: accountSettingsOf(settings) },
        };
      }),
    forgetAccountScope: (scope: AccountScope) =>
      update((settings) => {
        const { [scope]: forgotten, ...accountScopes } = settings.accountScopes;
        return forgotten ? { ...settings, accountScopes } : null;
      }),

    getHeldAccountScopes(): AccountScope[] {
      const { activeAccountScope: active, accountScopes } = read();
      return [...new Set([...Object.keys(accountScopes), ...(active ? [active] : [])])] as AccountScope[];
    },
    getHoldingAccountScope: (scope?: AccountScope) => ownerOf(read(), scope),
    accountScopedSettingsFor,
    updateAccountScope,

    getMcpCustomInstructionsFor(scope?: AccountScope): McpInstructions | undefined {
      const account = accountScopedSettingsFor(scope);
      return (
        account && {
          byServerId: account.mcpCustomInstructionsByServerId ?? {},
          byName: account.mcpCustomInstructions ?? {},
        }
      );
    },
    setMcpCustomInstructionsFor: (scope: Scope, { byServerId, byName }: McpInstructions) =>
      updateAccountScope(scope, (account) => ({
        ...account,
        mcpCustomInstructionsByServerId: byServerId,
        mcpCustomInstructions: byName,
      })),
    getAutoReviewInstructionsFor(scope?: AccountScope): ReviewInstructions | undefined {
      const account = accountScopedSettingsFor(scope);
      return account && (account.autoReviewInstructions ?? noReviewInstructions);
    },
    setAutoReviewInstructionsFor: (scope: Scope, instructions: ReviewInstructions) =>
      updateAccountScope(scope, (account) => ({
        ...account,
        autoReviewInstructions: normalizeReviewInstructions(instructions),
      })),

    getHasSeenOnboarding: () => read().hasSeenOnboarding,
    getHasSeenOnboardingAccountScope: () => read().hasSeenOnboardingAccountScope as Scope,
    setHasSeenOnboarding: (hasSeenOnboarding: boolean) =>
      update((settings) => ({
        ...settings,
        hasSeenOnboarding,
        hasSeenOnboardingAccountScope: settings.activeAccountScope,
      })),
    clearHasSeenOnboarding: () =>
      update((settings) =>
        settings.hasSeenOnboarding === undefined && settings.hasSeenOnboardingAccountScope === undefined
          ? null
          : { ...settings, hasSeenOnboarding: undefined, hasSeenOnboardingAccountScope: undefined },
      ),
  };
};

const parkedOf = ({ accountScopes }: SettingsRecord, scope: string): AccountSettings | undefined =>
  ownMember(accountScopes, scope);

/** A mark that was made while signed out counts for the next account. Another account's says nothing about this one. */
function onboardingOf(settings: SettingsRecord, scope: AccountScope) {
  const { hasSeenOnboarding, hasSeenOnboardingAccountScope: markedScope = scope } = settings;
  const isOurs = hasSeenOnboarding !== undefined && markedScope === scope;
  return {
    hasSeenOnboarding: isOurs ? hasSeenOnboarding : undefined,
    hasSeenOnboardingAccountScope: isOurs ? scope : undefined,
  };
}
