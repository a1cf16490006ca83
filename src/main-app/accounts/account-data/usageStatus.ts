import { timestampMs } from '@bufbuild/protobuf/wkt';
import type { Timestamp } from '@bufbuild/protobuf/wkt';
import type { OnDemandSpend } from '../../../contracts/host/usage.ts';
import type {
  GetCurrentPeriodUsageResponse,
  GetTambUsageStatusResponse,
} from '../../../proto/duzaziru/v1/usage_billing_pb.js';

// What the weekly reading and the usage summary take from the same answers.

/** Null for a time that the backend has left at zero. */
export function timeMsOf(time: Timestamp | undefined): number | null {
  const ms = time ? timestampMs(time) : Number.NaN;
  return Number.isFinite(ms) && ms > 0 ? ms : null;
}

export const centsOf = (cents: bigint | undefined): number | null =>
  cents === undefined ? null : Number(cents);

/** What is spent beyond the plan. Only plans with included usage have this. */
export function onDemandSpendOf(
  { hasNonZeroIncludedLimit }: GetTambUsageStatusResponse,
  period: GetCurrentPeriodUsageResponse | null,
): OnDemandSpend | null {
  if (!hasNonZeroIncludedLimit || !period?.onDemand) return null;
  const { usedCents, limitCents, resetAtMs } = period.onDemand;
  return {
    usedCents: Number(usedCents),
    limitCents: centsOf(limitCents),
    resetTimestampMs: resetAtMs > 0n ? Number(resetAtMs) : null,
  };
}

/** The names of the account's plan. Texts that the backend doesn't give are absent. */
export const planLabelsOf = (status: GetTambUsageStatusResponse) => ({
  ...(status.orvoPlanLabel && { orvoPlanLabel: status.orvoPlanLabel }),
  ...(status.includedUsageSuperOrvoPlan && { includedUsageSuperOrvoPlan: status.includedUsageSuperOrvoPlan }),
  // A plan for both products goes by its Mivren name.
  ...(status.isUnified && status.mivrenPlanName && { unifiedPlanName: status.mivrenPlanName }),
});
