import { ConnectError } from '@connectrpc/connect';
import { INCLUDED_USAGE_OF_BOTS, rateLimitReasons } from '../../contracts/host/usageLimitWire.ts';
import { isOneOf } from '../../foundation/validate/records.ts';
import type { VoiceCallUsageRefusal } from '../../foundation/voice-call/sessionPlan.ts';
import {
  type ErrorDetails,
  ErrorDetails_Error as Reason,
  ErrorDetailsSchema,
} from '../../proto/duzaziru/v1/shared_pb.js';

const LIMITS: readonly Reason[] = [
  Reason.FREE_USER_USAGE_LIMIT,
  Reason.PRO_USER_USAGE_LIMIT,
  Reason.USAGE_PRICING_REQUIRED,
  Reason.USAGE_PRICING_REQUIRED_CHANGEABLE,
  Reason.GPT_4_VISION_PREVIEW_RATE_LIMIT,
];

const infoOf = ({ details }: ErrorDetails): Readonly<Record<string, string>> => details?.additionalInfo ?? {};

/** Too many calls within a minute come under the same code, but aren't a usage limit. */
function isUsageLimitErrorDetail(detail: ErrorDetails): boolean {
  const { rateLimitReason, spendLimitHit, limitType, usageLimitType } = infoOf(detail);
  if (isOneOf(rateLimitReasons, rateLimitReason) || LIMITS.includes(detail.error)) return true;
  const isRateLimited = [Reason.RATE_LIMITED, Reason.RATE_LIMITED_CHANGEABLE].includes(detail.error);
  return (
    isRateLimited && (spendLimitHit === 'true' || [limitType, usageLimitType].includes('included_usage'))
  );
}

/** Null for a refusal that has nothing to do with the user's usage. */
export function voiceCallUsageRefusalOf(error: unknown): VoiceCallUsageRefusal | null {
  if (!(error instanceof ConnectError)) return null;
  const detail = error.findDetails(ErrorDetailsSchema).find(isUsageLimitErrorDetail);
  if (!detail) return null;
  const { rateLimitReason, usageLimitType, nextResetAt = '' } = infoOf(detail);
  const nextResetMs = Date.parse(nextResetAt);
  const isWeekly = rateLimitReason === rateLimitReasons[0] && usageLimitType === INCLUDED_USAGE_OF_BOTS;
  return isWeekly && Number.isFinite(nextResetMs) ? { limit: 'weekly', nextResetMs } : { limit: 'other' };
}
