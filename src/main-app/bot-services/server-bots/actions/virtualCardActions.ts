import { Code } from '@connectrpc/connect';
import type {
  VirtualCardAnswer,
  WalletPaymentMethod,
} from '../../../../contracts/coordinator/virtualCards.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { withoutAbsent } from '../../../../foundation/withoutAbsent.ts';
import {
  OrvoBotStripeLinkPaymentMethodKind as MethodKind,
  OrvoBotStripeLinkPaymentMethodsOutcome as ListOutcome,
  OrvoBotVirtualCardOutcome as Outcome,
  type OrvoBotStripeLinkPaymentMethod,
  OrvoBotVirtualCardResolution as Resolution,
  PaymentsMethods,
  SpendApprovalCeremonyMode as CeremonyMode,
  type ResolveOrvoBotVirtualCardApprovalResponse,
} from '../../../../proto/duzaziru/v1/payments_pb.js';
import { serviceOf } from '../../../../proto/serviceOf.ts';
import { isConnectError } from '../../../accounts/backend/connectErrors.ts';
import { botClient, requireField } from '../../clients/botClient.ts';
import { refusedAction } from './actionFailure.ts';
import { checkedRequests } from './checkedRequests.ts';
import { messages } from './messages.ts';

const PaymentsService = serviceOf('duzaziru.v1.OrvoBotService', PaymentsMethods);

const LIST_REFUSALS: Record<number, 'needs_auth' | 'account_closed'> = {
  [ListOutcome.NEEDS_AUTH]: 'needs_auth',
  [ListOutcome.ACCOUNT_CLOSED]: 'account_closed',
};

/** The user's answer when a Bot asks to pay with a single-use card, and what could fund that card. */
export const virtualCardActions = ({ texts }: { texts: Texts }) =>
  checkedRequests({
    async beginSpendApproval({ agentId, requestId, paymentMethodId }, { access }) {
      const { service, callOptions } = botClient(PaymentsService, { access });
      try {
        const { ceremonyId, challengeId, ceremonyPath, ceremonyToken } =
          await service().beginOrvoBotSpendApproval(
            { agentId, requestId, paymentMethodId, mode: CeremonyMode.ASSERT },
            callOptions,
          );
        // Nothing has to be confirmed.
        if (!ceremonyId && !challengeId) return { status: 'not_required' };
        const isWhole = ceremonyId && challengeId && ceremonyPath && ceremonyToken;
        requireField('BeginOrvoBotSpendApproval', 'ceremony', isWhole);
        return { status: 'challenge', ceremonyId, challengeId, ceremonyPath, ceremonyToken };
      } catch (error) {
        // The backend reports these two cases only by their codes.
        if (isConnectError(error, Code.FailedPrecondition)) return { status: 'needs_enrollment' };
        if (isConnectError(error, Code.NotFound)) return { status: 'expired' };
        throw error;
      }
    },
    async resolveVirtualCardApproval(answer, { access }) {
      const { agentId, entryId, requestId, paymentMethodId, attestation, networkId, payAnotherWay } = answer;
      const decision =
        answer.resolution === 'approved'
          ? { resolution: Resolution.APPROVED, paymentMethodId, attestation, networkId }
          : { resolution: Resolution.DENIED, payAnotherWay };
      const { service, callOptions } = botClient(PaymentsService, { access });
      const request = { agentId, entryId, requestId, ...decision };
      const reply = await service().resolveOrvoBotVirtualCardApproval(request, callOptions);
      if (reply.refusal) throw refusedAction(reply.refusal.message, reply.refusal.failureCode);
      return virtualCardAnswerOf(reply, texts);
    },
    async listVirtualCardPaymentMethods(_, { access }) {
      const { service, callOptions } = botClient(PaymentsService, { access });
      const { outcome, paymentMethods, unavailableCount } =
        await service().listOrvoBotStripeLinkPaymentMethods({}, callOptions);
      return outcome === ListOutcome.OK
        ? { status: 'ok', paymentMethods: paymentMethods.map(paymentMethodOf), unavailableCount }
        : { status: LIST_REFUSALS[outcome] ?? 'unavailable' };
    },
  });

export function virtualCardAnswerOf(
  reply: ResolveOrvoBotVirtualCardApprovalResponse,
  { say }: Texts,
): VirtualCardAnswer {
  const { outcome, spendRequestId, approvalUrl, enrolledCredentialIds } = reply;
  const failed = { status: 'failed', message: reply.message || say(messages.paymentFailed) } as const;
  switch (outcome) {
    case Outcome.APPROVED:
      // The spend request is what pays, so an approval without one is a failure.
      return spendRequestId
        ? { status: 'approved', spendRequestId, ...(approvalUrl && { approvalUrl }) }
        : failed;
    case Outcome.DENIED:
      return { status: 'denied' };
    case Outcome.NEEDS_AUTH:
      return { status: 'needs_auth' };
    case Outcome.NEEDS_PASSKEY:
      return enrolledCredentialIds.length === 0
        ? { status: 'needs_enrollment' }
        : { status: 'needs_passkey', enrolledCredentialIds };
    case Outcome.FAILED:
    case Outcome.UNSPECIFIED:
      return failed;
    default:
      return { status: 'failed', message: say(messages.paymentOutcomeUnknown) };
  }
}

function paymentMethodOf(method: OrvoBotStripeLinkPaymentMethod): WalletPaymentMethod {
  const { id, name, isDefault, brand, last4, expMonth, expYear, ineligibleReason } = method;
  const kind = method.kind === MethodKind.BANK_ACCOUNT ? 'bank_account' : 'card';
  return {
    id,
    name,
    isDefault,
    kind,
    ...withoutAbsent({ brand, last4, expMonth, expYear, ineligibleReason }),
  };
}
