import { parseAgentId } from '../../foundation/model/bots/agentId.ts';
import {
  type ErrorDetails,
  type ErrorDetails_Details,
  ErrorDetails_Error,
} from '../../proto/duzaziru/v1/shared_pb.js';
import {
  OrvoBotTurnFailureAccount as Account,
  OrvoBotTurnFailureCode as Code,
  type OrvoBotTranscriptWatchTurnFailed,
} from '../../proto/duzaziru/v1/transcripts_pb.js';
import type {
  TurnDenial,
  TurnFailureCode,
  TurnFailureRecord,
} from '../../contracts/coordinator/turnFailureRecord.ts';
import { INCLUDED_USAGE_OF_BOTS } from '../../contracts/host/usageLimitWire.ts';
import { mapTurnFailureAction } from './failureAction.ts';

/** Null for a failure that names no turn. */
export function mapTurnFailure(failed: OrvoBotTranscriptWatchTurnFailed): TurnFailureRecord | null {
  const { sessionId, turnId, summary, errorDetails } = failed;
  const agentId = parseAgentId(failed.agentId);
  if (agentId === null || !turnId) return null;
  const account = accounts[failed.account];
  const rollBack = errorDetails?.details?.rollBack;
  const code = codeOf(failed.code, errorDetails);
  const denial = denialOf(code, errorDetails?.details);
  return {
    agentId,
    sessionId,
    turnId,
    summary,
    failedAtMs: Number(failed.failedAtMs),
    ...(account && { account }),
    ...(rollBack && { canRollBack: true }),
    ...(rollBack?.fromSeq !== undefined && { rollBackFromSeq: Number(rollBack.fromSeq) }),
    code,
    ...(denial && { denial }),
  };
}

const accounts: Readonly<Record<number, TurnFailureRecord['account']>> = {
  [Account.OWNER]: 'owner',
  [Account.ACTING_USER]: 'acting_user',
  [Account.TEAM_SERVICE_ACCOUNT]: 'team_service_account',
};

const codes: Readonly<Record<number, TurnFailureCode>> = {
  [Code.INTERNAL]: 'internal',
  [Code.TIMEOUT]: 'timeout',
  [Code.USAGE_LIMIT]: 'usage_limit',
  [Code.RATE_LIMIT]: 'rate_limit',
  [Code.TEAM_POLICY_UNAVAILABLE]: 'team_policy_unavailable',
  [Code.UNPAID_INVOICE]: 'unpaid_invoice',
  [Code.PROVIDER_CONTENT_BLOCKED]: 'provider_content_blocked',
  [Code.BOX_UPDATING]: 'box_updating',
};

/** What the details name is more exact than the code. */
const codesOfDetails: Readonly<Record<number, TurnFailureCode>> = {
  [ErrorDetails_Error.INFERENCE_HOOK_BLOCKED]: 'inference_hook_blocked',
  [ErrorDetails_Error.INFERENCE_HOOK_UNAVAILABLE]: 'inference_hook_unavailable',
  [ErrorDetails_Error.MODEL_REGION_UNSUPPORTED]: 'model_region_unsupported',
};

const codeOf = (code: Code, details: ErrorDetails | undefined): TurnFailureCode =>
  (details && codesOfDetails[details.error]) ?? codes[code] ?? 'unknown';

function denialOf(code: TurnFailureCode, details: ErrorDetails_Details | undefined): TurnDenial | undefined {
  if (!details) return undefined;
  const { title, detail, buttons, additionalInfo } = details;
  const { usageLimitType, unifiedMoreUsage } = additionalInfo;
  const actions = buttons.map(mapTurnFailureAction).filter((action) => action !== undefined);
  const tellsOfLimit = code === 'usage_limit' && Boolean(usageLimitType || unifiedMoreUsage);
  if (!title && !detail && actions.length === 0 && !tellsOfLimit) return undefined;
  return {
    ...(title && { title }),
    detail,
    actions,
    ...(code === 'inference_hook_blocked' && detail.trim() && { hasDenyReason: true }),
    ...(code === 'usage_limit' && {
      ...(usageLimitType && {
        usageLimitKind: usageLimitType === INCLUDED_USAGE_OF_BOTS ? 'tamb' : 'mivren',
      }),
      ...(unifiedMoreUsage && { unifiedMoreUsage: unifiedMoreUsage === 'true' }),
    }),
  };
}
