import { APP_NAME } from '../../contracts/boot/app.ts';
import type { Texts } from '../../foundation/messages/texts.ts';
import { type AccountScope, accountScopeOfPrincipal } from '../../foundation/model/accounts/accountScope.ts';
import { isDashboardAction } from '../../foundation/model/accounts/usageAction.ts';
import { isHttpExternalUrl } from '../../foundation/validate/webUrl.ts';
import type { SecretStorage } from '../../main-core/secrets/secretStorage.ts';
import type { Wallet } from '../../contracts/host/prepaid.ts';
import type { SavedAccounts } from '../../contracts/host/savedAccounts.ts';
import type { TeamInviteEligibility } from '../../contracts/host/teams.ts';
import type { DashboardActionAnswer } from '../../contracts/host/usage.ts';
import { type AccountMachines, createAccountMachines } from './accountMachines.ts';
import type { AccountRuntime } from './accountRuntime.ts';
import { backendAccessForScope } from './backend/accountClients.ts';
import type { BackendAccess } from './backend/backendAccess.ts';
import type { MachineRegistrationGate } from './machineRegistration.ts';
import { messages } from './messages.ts';
import { resolveMivrenAvatarDataUrl } from './account-data/avatars.ts';
import { dashboardClient, shortTimeout } from './account-data/dashboard.ts';
import { isStaleTambUsageScopeError } from './account-data/errorFlags.ts';
import { mivrenPrepaidSettingsClient, type PrepaidSettingsClient } from './account-data/prepaidSettings.ts';
import { fetchTeamInviteEligibility } from './account-data/teamInvites.ts';
import { designatedTeam, fetchTeamMemberships } from './account-data/teams.ts';
import type { TeamSelection } from './selected-team/wireSelectedTeam.ts';
import type { SignedInAccount } from './signedInAccount.ts';

/** How the pages' calls reach the signed-in account's data, and that of no other account. */
export interface AccountApi extends AccountMachines {
  listAccountsWithAvatars(): Promise<SavedAccounts>;
  getTeamInviteEligibility(): Promise<TeamInviteEligibility>;
  invokeDashboardAction(request: {
    action: string;
    args: Record<string, string>;
  }): Promise<DashboardActionAnswer>;
  /** Null while nobody is signed in. Reads again when the team was out of date. */
  runUsageScoped<T>(reading: (access: BackendAccess) => Promise<T>): Promise<T | null>;
  connectorPreferencesCredentials(expectedAccountScope: AccountScope): Promise<BackendAccess>;
  /** Answers with the fallback, and calls nobody, when another account is signed in. */
  withPrepaidSettingsClient<T>(
    target: { wallet: Wallet; expectedAccountScope: AccountScope },
    fallback: T,
    operation: (client: PrepaidSettingsClient) => Promise<T>,
  ): Promise<T>;
}

export interface AccountApiDeps {
  account: SignedInAccount;
  /** Acts as whoever is signed in. */
  access: BackendAccess;
  runtime: Pick<AccountRuntime, 'whenIdle' | 'readViewerCanInviteMembers'>;
  registration: Pick<MachineRegistrationGate, 'ensure'>;
  teamSelection: Pick<TeamSelection, 'awaitTeamSelectionIdle' | 'refreshTeamSelection'>;
  secrets: Pick<SecretStorage, 'listSavedAccounts' | 'waitForEncryptedStorage'>;
  texts: Texts;
}

export function createAccountApi(deps: AccountApiDeps): AccountApi {
  const { account, access, runtime, teamSelection, secrets, texts } = deps;

  return {
    ...createAccountMachines(deps),

    async listAccountsWithAvatars() {
      // Until the keyring has answered, the list looks empty.
      const hasKeyring = await secrets.waitForEncryptedStorage();
      const { accounts, activeAccountId, corrupt } = await secrets.listSavedAccounts();
      const withPicture = async ({ avatar: preferredUrl, ...saved }: (typeof accounts)[number]) => {
        const avatar =
          preferredUrl && (await resolveMivrenAvatarDataUrl(null, { fetch: access.fetch, preferredUrl }));
        return { ...saved, ...(avatar && { avatar }) };
      };
      return {
        accounts: await Promise.all(accounts.map(withPicture)),
        activeAccountId,
        corrupt,
        ...(!hasKeyring && { isInMemoryOnly: true }),
      };
    },

    async getTeamInviteEligibility() {
      await runtime.whenIdle();
      const eligibility = await account.readIfSignedIn(async (fenced) => {
        const [teams, selectedId] = await Promise.all([fetchTeamMemberships(fenced), fenced.getTeamId()]);
        const team =
          selectedId === undefined ? designatedTeam(teams) : teams.find(({ id }) => id === selectedId);
        if (!team) return { kind: 'ineligible' } as const;
        const viewerCanInviteMembers = await runtime.readViewerCanInviteMembers(
          selectedId === undefined ? team.id : undefined,
        );
        return fetchTeamInviteEligibility(fenced, { team, viewerCanInviteMembers });
      });
      return eligibility ?? { kind: 'ineligible' };
    },

    async invokeDashboardAction({ action, args }) {
      if (!isDashboardAction(action))
        return { ok: false, message: texts.say(messages.unsupportedAction, { product: APP_NAME }) };
      const answer = await account.readIfSignedIn((fenced) =>
        dashboardClient(fenced).invokeDashboardAction({ action, args }, shortTimeout),
      );
      if (!answer) return { ok: false, message: texts.say(messages.signInForAction) };
      const { ok, message, openUrl } = answer;
      if (ok) return { ok, ...(message && { message }) };
      return { ok, message: message ?? '', ...(openUrl && isHttpExternalUrl(openUrl) && { openUrl }) };
    },

    async runUsageScoped(reading) {
      await runtime.whenIdle();
      await teamSelection.awaitTeamSelectionIdle();
      try {
        return await account.readIfSignedIn(reading);
      } catch (error) {
        if (!isStaleTambUsageScopeError(error)) throw error;
        teamSelection.refreshTeamSelection();
        await teamSelection.awaitTeamSelectionIdle();
        return account.readIfSignedIn(reading);
      }
    },

    async connectorPreferencesCredentials(scope) {
      const changedText = 'Account changed before the connector preferences request finished.';
      await account.requireSlot('Connector preferences require sign-in.', { scope, changedText });
      return backendAccessForScope(access, scope, changedText);
    },

    async withPrepaidSettingsClient(target, fallback, operation) {
      const answer = await account.readIfSignedIn(async (fenced, principal) =>
        accountScopeOfPrincipal({ principal }) === target.expectedAccountScope
          ? operation(mivrenPrepaidSettingsClient(fenced, target))
          : fallback,
      );
      return answer ?? fallback;
    },
  };
}
