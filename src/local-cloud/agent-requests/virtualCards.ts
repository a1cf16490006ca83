import { randomUUID } from 'node:crypto';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import {
  OrvoBotStripeLinkPaymentMethodKind as MethodKind,
  OrvoBotStripeLinkPaymentMethodsOutcome as ListOutcome,
  OrvoBotVirtualCardOutcome as Outcome,
  OrvoBotVirtualCardRaiseOutcome as RaiseOutcome,
  OrvoBotVirtualCardResolution as Resolution,
  PaymentsMethods,
} from '../../proto/duzaziru/v1/payments_pb.js';
import { type BackendMethods, backendMethods, callerOf } from '../backend/methods.ts';
import type { CloudParts } from '../parts.ts';
import type { Entry } from '../world/transcript.ts';
import { messageOf, settleCard } from './settleCard.ts';

const WALLET = [
  {
    id: 'everyday',
    name: 'Everyday card',
    isDefault: true,
    kind: MethodKind.CARD,
    brand: 'visa',
    last4: '4242',
    expMonth: 4,
    expYear: 2031,
  },
  {
    id: 'savings',
    name: 'Savings',
    kind: MethodKind.BANK_ACCOUNT,
    last4: '6789',
    ineligibleReason: 'Not verified yet',
  },
];

function approvalOf(entry: Entry): Record<string, unknown> {
  const { approval } = messageOf(entry);
  return isUnknownRecord(approval) ? approval : {};
}

const canPayWith = (methodId: string | undefined) =>
  methodId === undefined || WALLET.some(({ id, ineligibleReason }) => id === methodId && !ineligibleReason);

/** A Bot asks to pay with a single-use card, and the user answers. No money moves. */
// LATER(commerce): a prompt that raises one, and approvals that need a passkey.
export const virtualCardMethods = ({ conversations }: CloudParts): BackendMethods =>
  backendMethods('OrvoBotService', PaymentsMethods, {
    listOrvoBotStripeLinkPaymentMethods: () => ({ outcome: ListOutcome.OK, paymentMethods: WALLET }),
    raiseOrvoBotVirtualCard({ agentId, amountCents, currency, merchantName, merchantUrl }, context) {
      const account = callerOf(context);
      const requestId = randomUUID();
      const purchase = { amountCents: Number(amountCents), currency, merchantName, merchantUrl };
      account.transcript(account.bots.require(agentId).id).append({
        kind: 'send-message',
        message: { type: 'virtual-card-approval', approval: { requestId, status: 'pending', ...purchase } },
      });
      return { outcome: RaiseOutcome.RAISED, requestId, merchantName };
    },
    resolveOrvoBotVirtualCardApproval({ agentId, entryId, requestId, resolution, paymentMethodId }, context) {
      if (!canPayWith(paymentMethodId))
        return { outcome: Outcome.FAILED, message: 'That payment method can’t be used.' };
      const status = resolution === Resolution.APPROVED ? 'approved' : 'denied';
      const outcome = settleCard(
        { agentId, sessionId: '', entryId },
        {
          isOpen: (entry) =>
            approvalOf(entry).requestId === requestId && approvalOf(entry).status === 'pending',
          settled: (entry) => ({
            message: { ...messageOf(entry), approval: { ...approvalOf(entry), requestId, status } },
          }),
          answer: status,
        },
        conversations.of(callerOf(context)),
      );
      if (outcome === 'closed') return { outcome: Outcome.FAILED, message: 'This request waits no more.' };
      return status === 'approved'
        ? { outcome: Outcome.APPROVED, spendRequestId: `spend-${requestId}` }
        : { outcome: Outcome.DENIED };
    },
  });
