import type { System } from '../../desktop-runtime/contract/system.ts';
import { EdgeCallFailure } from '../../foundation/edge/edgeCallFailure.ts';
import { type AccountScope, accountScopeOfPrincipal } from '../../foundation/model/accounts/accountScope.ts';
import type { DesktopSettingsStore } from '../../main-core/settings/settingsStore.ts';
import { skipRefusedSettingsWrite } from '../../main-core/settings/unreadableSettings.ts';
import { type AuthStatus, REFUSED_BY_POLICY } from '../../contracts/host/authStatus.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';
import type { AccountApi } from './accountApi.ts';
import type { SwitchAccount } from './accountSwitch.ts';
import { SignInPolicyViolationError } from './auth/authErrors.ts';
import type { TambMivrenAuthService } from './auth/authService.ts';
import type { BackendAccess } from './backend/backendAccess.ts';
import { resolveMivrenAvatarDataUrl } from './account-data/avatars.ts';
import type { SignedInAccount } from './signedInAccount.ts';

export interface SignInHandlerDeps {
  auth: TambMivrenAuthService;
  switchAccount: SwitchAccount;
  account: SignedInAccount;
  api: Pick<AccountApi, 'listAccountsWithAvatars'>;
  access: Pick<BackendAccess, 'fetch'>;
  settings: Pick<DesktopSettingsStore, 'forgetAccountScope'>;
  clipboard: System['clipboard'];
}

function namePolicyRefusal(error: unknown): never {
  if (!(error instanceof SignInPolicyViolationError)) throw error;
  throw new EdgeCallFailure({ code: REFUSED_BY_POLICY, detail: error.message });
}

export function signInHandlers(deps: SignInHandlerDeps) {
  const { auth, switchAccount, account, api, access, settings, clipboard } = deps;
  /** An account that has just signed in may still be refused on this computer. */
  const admitted = (status: AuthStatus) => (status.kind === 'logged-in' ? account.getStatus() : status);

  return {
    getMivrenAuthStatus: account.getStatus,
    loginMivren: async () => admitted(await auth.loginMivren()),
    getMivrenLoginFlight: async () => auth.getLoginFlight(),
    cancelMivrenLoginFlight: async () => auth.cancelLoginFlight(),
    reopenMivrenLoginLink: auth.reopenLoginLink,
    async copyMivrenLoginLink() {
      const flight = auth.getLoginFlight();
      if (flight) await clipboard.writeText(flight.loginUrl);
    },
    async logoutMivren() {
      try {
        return await auth.logout();
      } catch (error) {
        // The user is signed out all the same, and the status says what is left.
        const status = await auth.getStatus();
        if (status.kind === 'logged-out') return status;
        throw error;
      }
    },

    listMivrenAccounts: api.listAccountsWithAvatars,
    addMivrenAccount: async () => admitted(await auth.addMivrenAccount().catch(namePolicyRefusal)),
    switchMivrenAccount: ({ accountId }) => switchAccount(accountId as AccountScope),
    async removeMivrenAccount({ accountId }) {
      const scope = accountId as AccountScope;
      await auth.removeSavedAccount(scope);
      skipRefusedSettingsWrite(() => settings.forgetAccountScope(scope), 'account-scope');
      return api.listAccountsWithAvatars();
    },
    updateMivrenAccountName: async ({ name }) => admitted(await auth.updateDisplayName(name)),
    updateMivrenProfilePhoto: async ({ photo, accountSlot }) =>
      admitted(await auth.updateProfilePicture(photo, accountScopeOfPrincipal({ principal: accountSlot }))),
    getMivrenAvatar: () =>
      account.readIfSignedIn(async () => {
        const status = await account.getStatus();
        const { profilePictureUrl = null } = status.kind === 'logged-in' ? status : {};
        return resolveMivrenAvatarDataUrl(profilePictureUrl, access);
      }),
  } satisfies Partial<MainEdgeHandlers>;
}
