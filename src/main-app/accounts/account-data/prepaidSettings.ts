import { Code, ConnectError } from '@connectrpc/connect';
import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import { ErrorDetails_Error, ErrorDetailsSchema } from '../../../proto/duzaziru/v1/shared_pb.js';
import type { AutoTopUpRule as WireRule } from '../../../proto/duzaziru/v1/usage_billing_pb.js';
import type {
  AutoTopUpRule,
  HardLimit,
  PrepaidRefusal,
  PrepaidSettings,
  Wallet,
} from '../../../contracts/host/prepaid.ts';
import { backendAccessForScope } from '../backend/accountClients.ts';
import type { BackendAccess } from '../backend/backendAccess.ts';
import { accessForTeam, dashboardClient, shortTimeout } from './dashboard.ts';
import { hasErrorFlag } from './errorFlags.ts';
import { centsOf } from './usageStatus.ts';

/** The settings of one wallet. */
export interface PrepaidSettingsClient {
  getPrepaidSettings(): Promise<PrepaidSettings>;
  setPrepaidHardLimit(fields: HardLimit): Promise<{ kind: 'ok'; hardLimit: HardLimit } | PrepaidRefusal>;
  setPrepaidAutoTopUp(rule: AutoTopUpRule): Promise<{ kind: 'ok'; rule: AutoTopUpRule } | PrepaidRefusal>;
}

export function mivrenPrepaidSettingsClient(
  access: BackendAccess,
  { wallet, expectedAccountScope }: { wallet: Wallet; expectedAccountScope: AccountScope },
): PrepaidSettingsClient {
  const teamId = wallet.kind === 'team' ? wallet.teamId : undefined;
  const dashboard = dashboardClient(
    accessForTeam(backendAccessForScope(access, expectedAccountScope), teamId),
  );
  const whose = teamId === undefined ? { personalScope: true } : { teamId };

  return {
    async getPrepaidSettings() {
      const [prepaid, { hardLimit, noUsageBasedAllowed }] = await Promise.all([
        teamId === undefined
          ? dashboard.getUserPrepaidBilling({ limit: 1 }, shortTimeout)
          : dashboard.getTeamPrepaidBilling({ teamId, limit: 1 }, shortTimeout),
        dashboard.getHardLimit(whose, shortTimeout),
      ]);
      return {
        prepaid: {
          eligible: prepaid.eligible,
          spentThisMonthCents: centsOf(prepaid.spentThisMonthCents),
          autoTopUp: ruleOf(prepaid.autoTopUp),
        },
        hardLimit: { hardLimit, noUsageBasedAllowed },
      };
    },
    setPrepaidHardLimit: (fields) =>
      orRefusal(async () => {
        const { hardLimit, noUsageBasedAllowed } = await dashboard.setHardLimit(
          { ...whose, ...fields },
          shortTimeout,
        );
        return { kind: 'ok', hardLimit: { hardLimit, noUsageBasedAllowed } };
      }),
    setPrepaidAutoTopUp: (rule) =>
      orRefusal(async () => {
        const change = {
          rule: rule
            ? {
                enabled: rule.enabled,
                thresholdCents: BigInt(rule.thresholdCents),
                topUpAmountCents: BigInt(rule.topUpAmountCents),
              }
            : undefined,
        };
        const stored =
          teamId === undefined
            ? await dashboard.setUserPrepaidAutoTopUp(change, shortTimeout)
            : await dashboard.setTeamPrepaidAutoTopUp({ teamId, ...change }, shortTimeout);
        return { kind: 'ok', rule: ruleOf(stored.rule) };
      }),
  };
}

const ruleOf = (rule: WireRule | undefined): AutoTopUpRule =>
  rule
    ? {
        enabled: rule.enabled,
        thresholdCents: Number(rule.thresholdCents),
        topUpAmountCents: Number(rule.topUpAmountCents),
      }
    : null;

async function orRefusal<T>(write: () => Promise<T>): Promise<T | PrepaidRefusal> {
  try {
    return await write();
  } catch (error) {
    const refusal = classifyPrepaidRefusal(error);
    if (refusal) return refusal;
    throw error;
  }
}

/** Undefined for a failure that says nothing about the wallet. */
export function classifyPrepaidRefusal(error: unknown): PrepaidRefusal | undefined {
  if (!(error instanceof ConnectError)) return undefined;
  const details = error.findDetails(ErrorDetailsSchema);
  const isUnauthorized = details.some((one) => one.error === ErrorDetails_Error.UNAUTHORIZED);
  const code = refusalCodeOf(error, isUnauthorized);
  const message = details.map((one) => one.details?.detail.trim()).find(Boolean);
  return code && { kind: 'refused', code, ...(message && { message }) };
}

function refusalCodeOf(error: ConnectError, isUnauthorized: boolean): PrepaidRefusal['code'] | undefined {
  switch (error.code) {
    case Code.FailedPrecondition:
      return hasErrorFlag(error, 'paymentMethodRequired') ? 'PAYMENT_METHOD_REQUIRED' : 'FAILED_PRECONDITION';
    case Code.NotFound:
      return 'FAILED_PRECONDITION';
    case Code.InvalidArgument:
      return 'INVALID_ARGUMENT';
    case Code.PermissionDenied:
      return 'PERMISSION_DENIED';
    case Code.Unauthenticated:
      return isUnauthorized ? 'PERMISSION_DENIED' : undefined;
    case Code.Aborted:
      return hasErrorFlag(error, 'retryLater') ? 'UNAVAILABLE' : undefined;
    case Code.Unavailable:
    case Code.DeadlineExceeded:
    case Code.Unknown:
      return 'UNAVAILABLE';
    default:
      return undefined;
  }
}
