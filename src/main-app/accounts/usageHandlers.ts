import type { Texts } from '../../foundation/messages/texts.ts';
import type { AccountScope } from '../../foundation/model/accountScope.ts';
import type { ArgsOf } from '../contract/mainEdge.ts';
import type { PrepaidRefusal } from '../contract/prepaid.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';
import type { AccountApi } from './accountApi.ts';
import { TambAuthSignInRequiredError } from './auth/authErrors.ts';
import type { BackendAccess } from './backend/backendAccess.ts';
import type { BankedResetAnswer } from './readings/bankedResets.ts';
import type { CommerceEdge } from './readings/commerceBearer.ts';
import type { SignedInAccount } from './signedInAccount.ts';

export interface UsageHandlerDeps {
  account: SignedInAccount;
  api: Pick<AccountApi, 'runUsageScoped' | 'invokeDashboardAction' | 'withPrepaidSettingsClient'>;
  commerceEdge: CommerceEdge;
  texts: Texts;
}

// The app starts without them, and most users look at their usage seldom.
const weeklyUsage = () => import('./readings/weeklyUsage.ts');
const usageSummary = () => import('./readings/usageSummary.ts');
const usageBreakdown = () => import('./readings/usageBreakdown.ts');
const enterpriseUsage = () => import('./readings/enterpriseUsage.ts');
const bankedResets = () => import('./readings/bankedResets.ts');
const plan = () => import('./readings/plan.ts');
const commerceBearer = () => import('./readings/commerceBearer.ts');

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

  return {
    getMivrenWeeklyUsage: () =>
      api.runUsageScoped(async (access) => (await weeklyUsage()).fetchWeeklyUsage(access)),
    getMivrenUsageSummary: () =>
      api.runUsageScoped(async (access) => (await usageSummary()).fetchUsageSummary(access)),
    getMivrenUsageBreakdown: ({ enterpriseTeamId }) =>
      readUsage(async (access) => (await usageBreakdown()).fetchUsageBreakdown(access, enterpriseTeamId)),
    getMivrenEnterpriseUsage: ({ teamId }) =>
      readUsage(async (access) => (await enterpriseUsage()).fetchEnterpriseUsage(access, teamId)),
    getMivrenEnterpriseSpendLimit: ({ teamId }) =>
      readUsage(async (access) => (await enterpriseUsage()).fetchEnterpriseSpendLimit(access, teamId)),

    setMivrenSpendLimit: (limit) =>
      account.read(async (access) => (await plan()).setSpendLimit(access, limit)),
    async redeemMivrenBankedReset({ expectedCurrentPeriodStartMs: periodStartMs }) {
      const answer = await account.readIfSignedIn(async (access) =>
        (await bankedResets()).redeemBankedReset(access, periodStartMs),
      );
      return answer ?? signedOut;
    },
    getMivrenUnifyCta: () => account.readIfSignedIn(async (access) => (await plan()).fetchUnifyCta(access)),
    invokeMivrenDashboardAction: api.invokeDashboardAction,

    getMivrenPrepaidSettings: (target) =>
      api.withPrepaidSettingsClient(targetOf(target), null, (client) => client.getPrepaidSettings()),
    setMivrenPrepaidHardLimit: ({ fields, ...target }) =>
      api.withPrepaidSettingsClient(targetOf(target), otherAccount, (client) =>
        client.setPrepaidHardLimit(fields),
      ),
    setMivrenPrepaidAutoTopUp: ({ rule, ...target }) =>
      api.withPrepaidSettingsClient(targetOf(target), otherAccount, (client) =>
        client.setPrepaidAutoTopUp(rule),
      ),
    mintQuavCommerceBearer: () =>
      account.read(async (access) => (await commerceBearer()).mintQuavCommerceBearer(access, commerceEdge)),
  } satisfies Partial<MainEdgeHandlers>;
}
