import type { Texts } from '../../foundation/messages/texts.ts';
import type { AccountScope } from '../../foundation/model/accounts/accountScope.ts';
import type { ArgsOf } from '../../contracts/host/mainEdge.ts';
import type { PrepaidRefusal } from '../../contracts/host/prepaid.ts';
import type { BankedResetAnswer } from '../../contracts/host/usage.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';
import type { AccountApi } from './accountApi.ts';
import { TambAuthSignInRequiredError } from './auth/authErrors.ts';
import type { BackendAccess } from './backend/backendAccess.ts';
import { classifyConnectivityError } from './connectivityError.ts';
import { redeemBankedReset } from './account-data/bankedResets.ts';
import { type CommerceEdge, mintQuavCommerceBearer } from './account-data/commerceBearer.ts';
import { fetchEnterpriseSpendLimit, fetchEnterpriseUsage } from './account-data/enterpriseUsage.ts';
import { fetchUnifyCta, setSpendLimit } from './account-data/plan.ts';
import { fetchUsageBreakdown } from './account-data/usageBreakdown.ts';
import { fetchUsageSummary } from './account-data/usageSummary.ts';
import { fetchWeeklyUsage } from './account-data/weeklyUsage.ts';
import type { SignedInAccount } from './signedInAccount.ts';

export interface UsageHandlerDeps {
  account: SignedInAccount;
  api: Pick<AccountApi, 'runUsageScoped' | 'invokeDashboardAction' | 'withPrepaidSettingsClient'>;
  commerceEdge: CommerceEdge;
  texts: Texts;
}

const signedOut: BankedResetAnswer = { ok: false, refusal: { kind: 'signed-out' } };
/** The page that asked shows another account by now. */
const otherAccount: PrepaidRefusal = { kind: 'refused', code: 'UNAVAILABLE' };

export function usageHandlers({ account, api, commerceEdge, texts }: UsageHandlerDeps) {
  const readUsage = async <T>(reading: (access: BackendAccess) => Promise<T>): Promise<T> => {
    const answer = await api.runUsageScoped(async (access) => ({ value: await reading(access) }));
    if (!answer) throw new TambAuthSignInRequiredError(texts);
    return answer.value;
  };
  const targetOf = ({ wallet, expectedAccountScope }: ArgsOf<'getMivrenPrepaidSettings'>) => ({
    wallet,
    expectedAccountScope: expectedAccountScope as AccountScope,
  });

  const withPrepaid: typeof api.withPrepaidSettingsClient = async (...call) => {
    try {
      return await api.withPrepaidSettingsClient(...call);
    } catch (error) {
      throw classifyConnectivityError(error) ?? error;
    }
  };

  return {
    getMivrenWeeklyUsage: () => api.runUsageScoped(fetchWeeklyUsage),
    getMivrenUsageSummary: () => api.runUsageScoped(fetchUsageSummary),
    getMivrenUsageBreakdown: ({ enterpriseTeamId }) =>
      readUsage((access) => fetchUsageBreakdown(access, enterpriseTeamId)),
    getMivrenEnterpriseUsage: ({ teamId }) => readUsage((access) => fetchEnterpriseUsage(access, teamId)),
    getMivrenEnterpriseSpendLimit: ({ teamId }) =>
      readUsage((access) => fetchEnterpriseSpendLimit(access, teamId)),

    setMivrenSpendLimit: (limit) => account.read((access) => setSpendLimit(access, limit)),
    async redeemMivrenBankedReset({ expectedCurrentPeriodStartMs: periodStartMs }) {
      const answer = await account.readIfSignedIn((access) => redeemBankedReset(access, periodStartMs));
      return answer ?? signedOut;
    },
    getMivrenUnifyCta: () => account.readIfSignedIn(fetchUnifyCta),
    invokeMivrenDashboardAction: api.invokeDashboardAction,

    getMivrenPrepaidSettings: (target) =>
      withPrepaid(targetOf(target), null, (client) => client.getPrepaidSettings()),
    setMivrenPrepaidHardLimit: ({ fields, ...target }) =>
      withPrepaid(targetOf(target), otherAccount, (client) => client.setPrepaidHardLimit(fields)),
    setMivrenPrepaidAutoTopUp: ({ rule, ...target }) =>
      withPrepaid(targetOf(target), otherAccount, (client) => client.setPrepaidAutoTopUp(rule)),
    mintQuavCommerceBearer: () => account.read((access) => mintQuavCommerceBearer(access, commerceEdge)),
  } satisfies Partial<MainEdgeHandlers>;
}
