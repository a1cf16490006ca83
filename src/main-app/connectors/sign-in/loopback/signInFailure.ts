import { Code, ConnectError } from '@connectrpc/connect';
import { type TambErrorRecord, TambError } from '../../../../foundation/errors/tambError.ts';
import { isOneOf } from '../../../../foundation/validate/records.ts';
import { ErrorDetailsSchema } from '../../../../proto/duzaziru/v1/shared_pb.js';
import { DeadlineExceededError } from '../../../../foundation/timing/deadline.ts';
import { errorMessage } from '../../../../foundation/errors/errorText.ts';
import { displayText } from '../displayText.ts';
import { aadstsCodeIn } from './entraAuthorization.ts';

const BACKEND_REASONS = [
  'admin_blocked',
  'fresh_sign_in_required',
  'provider_account_required',
  'client_rejected',
] as const;

export type FailureReason =
  | 'provider_error'
  | 'missing_code'
  | 'completion_rejected'
  | 'completion_timeout'
  | (typeof BACKEND_REASONS)[number];

export interface CompletionFailure {
  reason: FailureReason;
  /** For the user. */
  detail: string;
  /** What the user can do, one after the other. */
  steps: string[];
  aadsts?: string;
  /** The provider wants the user to prove once more who they are, at this address. */
  stepUpUrl?: string;
}

/** Why the backend couldn't turn the browser's code into a sign-in. */
export function describeCompletionFailure(error: unknown): CompletionFailure {
  if (!(error instanceof ConnectError))
    return {
      reason: error instanceof DeadlineExceededError ? 'completion_timeout' : 'completion_rejected',
      detail: displayText(errorMessage(error)),
      steps: [],
    };
  const [wire] = error.findDetails(ErrorDetailsSchema);
  const { title = '', detail = '', additionalInfo = {} } = wire?.details ?? {};
  const { mcpOAuthFailureReason: named, mcpOAuthStepUpUrl: stepUpUrl } = additionalInfo;
  const reason = isOneOf(BACKEND_REASONS, named) ? named : 'completion_rejected';
  const aadsts = aadstsCodeIn(detail);
  const isTitled = reason === 'client_rejected' && title !== '' && title !== 'Bad Request';
  return {
    reason: error.code === Code.DeadlineExceeded ? 'completion_timeout' : reason,
    detail: displayText(isTitled ? title : detail || error.rawMessage),
    steps: isTitled ? detail.split('\n').map(displayText).filter(Boolean) : [],
    ...(aadsts && { aadsts }),
    ...(reason === 'fresh_sign_in_required' && stepUpUrl && { stepUpUrl }),
  };
}

const KEPT_OAUTH_ERRORS = [
  'access_denied',
  'invalid_request',
  'unauthorized_client',
  'unsupported_response_type',
  'invalid_scope',
  'server_error',
  'temporarily_unavailable',
  'invalid_client',
  'invalid_target',
  'interaction_required',
  'login_required',
  'consent_required',
  'account_selection_required',
  'admin_policy_enforced',
  'access_not_configured',
  'org_internal',
] as const;

const keptErrorOf = (error: string | undefined) => {
  const word = error?.trim().toLowerCase();
  if (!word) return undefined;
  return isOneOf(KEPT_OAUTH_ERRORS, word) ? word : 'other';
};

/** For reports, which never hold the provider's own words. */
export const callbackFailureRecord = (failure: {
  reason: FailureReason;
  error?: string | undefined;
  subtype?: string | undefined;
  aadsts?: string | undefined;
}): TambErrorRecord =>
  TambError.connectorOauthCallbackFailed({
    reason: failure.reason,
    oauthError: keptErrorOf(failure.error),
    oauthErrorSubtype: keptErrorOf(failure.subtype),
    aadsts: failure.aadsts,
  });
