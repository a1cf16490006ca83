import { Code, ConnectError, createContextValues } from '@connectrpc/connect';
import { type Clock, realClock } from '../../../foundation/clock.ts';
import { errorClassOf } from '../../../foundation/errors/errorText.ts';
import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import { isTeamId } from '../../../foundation/model/accounts/teamId.ts';
import {
  type QuavCommerceBearerCredential,
  QuavCommerceBearerPurpose,
  QuavCommerceBearerRefusalReason as Reason,
} from '../../../proto/duzaziru/v1/usage_billing_pb.js';
import type { CommerceBearer, Wallet } from '../../../contracts/host/prepaid.ts';
import type { BackendAccess } from '../backend/backendAccess.ts';
import { isRateLimitConnectError } from '../backend/connectErrors.ts';
import { routeAccountScopeKey, sentTeamIdKey } from '../backend/headerInterceptor.ts';
import { dashboardClient, shortTimeout } from './dashboard.ts';
import { reportReadingFailure } from './reportFailure.ts';

type Refusal = Extract<CommerceBearer, { ok: false }>;
const refused = (refusal: Refusal['refusal'], detail: string | null): Refusal => ({
  ok: false,
  refusal,
  detail,
});

const refusals = new Map<Reason, Refusal['refusal']>([
  [Reason.INTERACTIVE_ONLY, 'interactive-only'],
  [Reason.NOT_CONFIGURED, 'not-configured'],
  [Reason.NOT_LINKED, 'not-linked'],
  [Reason.RATE_LIMITED, 'rate-limited'],
]);

export interface CommerceEdge {
  /** Address of the partner's billing. Null until a build knows one. */
  edgeBaseUrl: string | null;
  /** Where pages reach it, if at another address. */
  pageBaseUrl?: string;
  clock?: Clock;
}

/** A pass for the partner's billing, good for the wallet of the team that the call went out in. */
export async function mintQuavCommerceBearer(
  access: BackendAccess,
  { edgeBaseUrl, pageBaseUrl, clock = realClock }: CommerceEdge,
): Promise<CommerceBearer> {
  const askedAtMs = clock.now();
  const sentAs: { teamId?: number; accountScope?: AccountScope } = {};
  const contextValues = createContextValues()
    .set(sentTeamIdKey, (teamId) => {
      sentAs.teamId = teamId;
    })
    .set(routeAccountScopeKey, (accountScope) => {
      sentAs.accountScope = accountScope;
    });
  let result;
  try {
    const request = { purpose: QuavCommerceBearerPurpose.PREPAID_TOP_UP };
    const call = { ...shortTimeout, contextValues };
    ({ result } = await dashboardClient(access).getQuavCommerceBearerToken(request, call));
  } catch (error) {
    reportReadingFailure('quav-commerce-bearer', error);
    const detail = error instanceof ConnectError ? Code[error.code] : errorClassOf(error);
    return refused(isRateLimitConnectError(error) ? 'rate-limited' : 'failed', detail);
  }
  if (result.case === 'refusal')
    return refused(refusals.get(result.value.reason) ?? 'unavailable', result.value.message.trim() || null);
  if (result.case !== 'credential') return refused('failed', 'empty_mint_reply');

  const { token, expiresInSeconds } = result.value;
  const { teamId, accountScope } = sentAs;
  const wallet: Wallet = isTeamId(teamId) ? { kind: 'team', teamId } : { kind: 'personal' };
  if (!token || expiresInSeconds <= 0n) return refused('failed', 'credential_incomplete');
  if (!edgeBaseUrl || !isMeantFor(result.value, edgeBaseUrl))
    return refused('not-configured', 'edge_origin_not_dialable');
  if (!accountScope) return refused('failed', 'credential_account_unknown');
  const expiresAtMs = askedAtMs + Number(expiresInSeconds) * 1000;
  return {
    ok: true,
    credential: { token, edgeBaseUrl: pageBaseUrl ?? edgeBaseUrl, expiresAtMs, wallet, accountScope },
  };
}

/** Nobody else may see the token. */
const isMeantFor = (credential: QuavCommerceBearerCredential, edgeBaseUrl: string): boolean => {
  const origin = URL.parse(credential.edgeBaseUrl)?.origin;
  return origin !== undefined && origin === URL.parse(edgeBaseUrl)?.origin;
};
