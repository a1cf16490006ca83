import { joinPhrasePieces } from '../../../../foundation/messages/joinPhrasePieces.ts';
import type { Clock } from '../../../../foundation/clock.ts';
import type { AdminBlock } from '../../../../foundation/mcp/adminBlock.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { createRetryPolicy, RetryExhaustedError } from '../../../../foundation/timing/retry.ts';
import { isLoopbackHostname } from '../../../../foundation/validate/webUrl.ts';
import { withoutAbsent } from '../../../../foundation/withoutAbsent.ts';
import { AccountChangedFailure } from '../../../accounts/backend/accountClients.ts';
import { isTransientConnectError } from '../../../accounts/backend/connectErrors.ts';
import { displayText } from '../displayText.ts';
import type { HostCore } from '../../../../main-core/hostCore.ts';
import type { LoopbackOutcome } from './callbackAnswers.ts';
import {
  aadstsCodeIn,
  adminConsentUrl,
  asksForAdminApproval,
  readEntraAuthorization,
} from './entraAuthorization.ts';
import { messages } from './messages.ts';
import type { PendingLoopbackAuth, PendingSignIns } from './pendingSignIns.ts';
import { callbackFailureRecord, type FailureReason, describeCompletionFailure } from './signInFailure.ts';

interface Failure {
  reason: FailureReason;
  detail: string;
  steps?: string[];
  error?: string | undefined;
  subtype?: string | undefined;
  /** Either `error` or `subtype`, whichever says more. */
  cause?: string | undefined;
  aadsts?: string | undefined;
}

const COMPLETION_RETRIES = {
  name: 'mcp-oauth-completion',
  initialDelayMs: 500,
  maxDelayMs: 2000,
  maxAttempts: 3,
};

/** Ends a sign-in once the browser has come back from it. */
export function createLoopbackCompletion({
  pending,
  texts,
  clock,
  classifyByErrorSubtype,
  adminApprovalHelpArm = () => 'on',
}: {
  pending: PendingSignIns;
  texts: HostCore['texts'];
  clock: Clock;
  classifyByErrorSubtype(): boolean;
  adminApprovalHelpArm?(stateId: string): string | undefined;
}): (params: URLSearchParams) => Promise<LoopbackOutcome> {
  const retries = createRetryPolicy({
    ...COMPLETION_RETRIES,
    shouldRetry: isTransientConnectError,
    clock,
  });

  const reject = (
    stateId: string,
    signIn: PendingLoopbackAuth,
    failure: Failure,
    detailForPages = failure.detail,
  ): LoopbackOutcome => {
    const { reason, detail, steps = [], cause, aadsts } = failure;
    const entra = readEntraAuthorization(signIn.authorizationUrl);
    const needsApproval = !signIn.isPersonalAccount && asksForAdminApproval({ error: cause, aadsts });
    const helpArm = entra && needsApproval ? adminApprovalHelpArm(stateId) : undefined;
    const consentUrl = entra && helpArm === 'on' ? adminConsentUrl(entra) : undefined;
    const isBlocked = reason === 'admin_blocked' || (cause === 'admin_policy_enforced' && !consentUrl);
    const adminBlock: AdminBlock | undefined = isBlocked
      ? { ...withoutAbsent({ applicationId: entra?.clientId, aadsts }), blockedAtMs: clock.now() }
      : undefined;
    pending.drop(stateId);
    signIn.owner.onCallback(stateId, {
      error: callbackFailureRecord(failure),
      ...(helpArm && { adminApprovalHelp: helpArm }),
    });
    signIn.owner.onAuthRejected(stateId, {
      failureDetail: consentUrl
        ? texts.forPages.say(messages.adminApprovalDetail, { adminConsentUrl: consentUrl })
        : joinPhrasePieces(texts.forPages.locale, [detailForPages, ...steps]),
      ...(adminBlock && { adminBlock }),
      ...(consentUrl && { adminApproval: true }),
    });
    return { kind: 'rejected', detail, steps, ...withoutAbsent({ adminBlock, adminConsentUrl: consentUrl }) };
  };

  const failCompletion = (stateId: string, signIn: PendingLoopbackAuth, error: unknown): LoopbackOutcome => {
    if (error instanceof AccountChangedFailure) {
      pending.drop(stateId);
      return { kind: 'expired' };
    }
    const failure = describeCompletionFailure(error);
    const { reason, aadsts, detail, stepUpUrl } = failure;
    console.warn(
      `[tamb:mcp] loopback OAuth completion failed (${reason}${aadsts ? `, AADSTS${aadsts}` : ''})`,
    );
    if (isTransientConnectError(error)) {
      signIn.owner.onCallback(stateId, { error: callbackFailureRecord(failure) });
      return { kind: 'retryable' };
    }
    const stepUp = signIn.hasSteppedUp ? null : URL.parse(stepUpUrl ?? '');
    if (stepUp?.protocol !== 'https:') return reject(stateId, signIn, failure);
    signIn.hasSteppedUp = true;
    stepUp.searchParams.set('state', stateId);
    return { kind: 'step_up', url: stepUp.href, detail };
  };

  const complete = async (
    stateId: string,
    signIn: PendingLoopbackAuth,
    code: string,
  ): Promise<LoopbackOutcome> => {
    const completion = await retries.runWithRetry(() => signIn.owner.complete({ stateId, code }));
    pending.drop(stateId);
    signIn.owner.onCallback(stateId);
    signIn.owner.onAuthCompleted(stateId, completion);
    const { devicePendingDetail, continueAuthorizationUrl = '' } = completion;
    if (devicePendingDetail) return { kind: 'device_pending', detail: displayText(devicePendingDetail) };
    const next = URL.parse(continueAuthorizationUrl);
    const isHere = next?.protocol === 'http:' && isLoopbackHostname(next.hostname);
    if (!next || (next.protocol !== 'https:' && !isHere)) return { kind: 'completed' };
    const nextStateId = next.searchParams.get('state');
    if (nextStateId) pending.add(nextStateId, { ...signIn, authorizationUrl: next.href });
    return { kind: 'completed', continueUrl: next.href };
  };

  return async (params) => {
    const stateId = params.get('state') ?? '';
    const signIn = pending.get(stateId);
    if (!signIn) return { kind: 'expired' };
    if (signIn.isCompleting) return { kind: 'pending' };
    const code = params.get('code');
    const error = params.get('error');
    if (error || !code) {
      const description = params.get('error_description') ?? '';
      const subtype = params.get('error_subtype') || undefined;
      const cause = (classifyByErrorSubtype() && subtype) || error || undefined;
      const { serverName } = signIn;
      const declined = signIn.isPersonalAccount ? messages.declinedPersonalDetail : messages.declinedDetail;
      const detailBy = ({ say }: Texts) =>
        cause === 'access_denied' || cause === 'cancel'
          ? say(declined, { serverName })
          : displayText(description) || say(messages.refusedDetail, { serverName });
      const failure: Failure = {
        reason: error ? 'provider_error' : 'missing_code',
        detail: detailBy(texts),
        error: error ?? undefined,
        subtype,
        cause,
        aadsts: aadstsCodeIn(description),
      };
      return reject(stateId, signIn, failure, detailBy(texts.forPages));
    }
    signIn.isCompleting = true;
    try {
      return await complete(stateId, signIn, code);
    } catch (thrown) {
      return failCompletion(stateId, signIn, thrown instanceof RetryExhaustedError ? thrown.cause : thrown);
    } finally {
      signIn.isCompleting = false;
    }
  };
}
