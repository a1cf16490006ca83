import { timestampMs } from '@bufbuild/protobuf/wkt';
import { ConnectError } from '@connectrpc/connect';
import {
  type GetTambUsageStatusResponse,
  TambResetAlreadyAppliedErrorSchema,
  TambResetTooRecentErrorSchema,
  TambResetUnavailableErrorSchema,
} from '../../../proto/duzaziru/v1/usage_billing_pb.js';
import type { BankedResetAnswer, BankedResetRefusal, BankedResets } from '../../../contracts/host/usage.ts';
import type { BackendAccess } from '../backend/backendAccess.ts';
import { type DashboardClient, dashboardClient, shortTimeout } from './dashboard.ts';
import { reportReadingFailure } from './reportFailure.ts';
import { timeMsOf } from './usageStatus.ts';

export async function readBankedResets(
  dashboard: DashboardClient,
  status: GetTambUsageStatusResponse,
): Promise<BankedResets> {
  const { hasNonZeroIncludedLimit, isTeamSeat, usesPooledEnterpriseAllowance } = status;
  if (!hasNonZeroIncludedLimit || isTeamSeat || usesPooledEnterpriseAllowance) return {};
  const expiries = await readExpiries(dashboard);
  const periodStart = timeMsOf(status.currentPeriodStart);
  const redeemableAt = timeMsOf(status.nextBankedResetRedeemAt);
  return {
    availableBankedResetCount: Number(status.availableBankedResetCount),
    ...(periodStart !== null && { currentPeriodStartMs: periodStart }),
    ...(expiries.length > 0 && { bankedResetExpiriesMs: expiries }),
    ...(redeemableAt !== null && { bankedResetRedeemableAtMs: redeemableAt }),
  };
}

async function readExpiries(dashboard: DashboardClient): Promise<number[]> {
  try {
    const { resets } = await dashboard.listTambBankedResets({}, shortTimeout);
    return resets
      .map(({ expiresAtMs }) => Number(expiresAtMs))
      .filter((expiryMs) => expiryMs > 0)
      .toSorted((one, other) => one - other);
  } catch (error) {
    reportReadingFailure('banked-reset-list', error);
    return [];
  }
}

/** Spends one reset, unless a new period has begun since the user looked. */
export async function redeemBankedReset(
  access: BackendAccess,
  expectedCurrentPeriodStartMs: number,
): Promise<BankedResetAnswer> {
  try {
    await dashboardClient(access).redeemTambBankedReset(
      { expectedCurrentPeriodStartMs: BigInt(expectedCurrentPeriodStartMs) },
      shortTimeout,
    );
    return { ok: true };
  } catch (error) {
    return { ok: false, refusal: bankedResetRefusal(error) };
  }
}

export function bankedResetRefusal(error: unknown): BankedResetRefusal {
  if (!(error instanceof ConnectError)) return { kind: 'failed' };
  if (error.findDetails(TambResetAlreadyAppliedErrorSchema).length > 0) return { kind: 'already-applied' };
  const [tooRecent] = error.findDetails(TambResetTooRecentErrorSchema);
  if (tooRecent) {
    const retryAfterMs = tooRecent.retryAfter ? timestampMs(tooRecent.retryAfter) : Number.NaN;
    return Number.isFinite(retryAfterMs) ? { kind: 'too-recent', retryAfterMs } : { kind: 'failed' };
  }
  const isUnavailable = error.findDetails(TambResetUnavailableErrorSchema).length > 0;
  return { kind: isUnavailable ? 'unavailable' : 'failed' };
}
