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
import { messageOf, settleCard } from '../agent-requests/settleCard.ts';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { dateIn } from '../cards/flights/timetable.ts';
import { takeOrder } from '../cards/orders/takeOrder.ts';
import type { GatewayCommands } from '../gateway/command.ts';
import type { CloudArea, CloudParts } from '../parts.ts';
import { pictureAddressAt } from '../pictures/pictures.ts';
import type { Script } from '../scripted-bot/turn.ts';
import { textOf } from '../serving/loopback.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';
import type { Entry } from '../world/transcript.ts';
import type { Passkeys } from './passkeys.ts';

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

/** The words by which the app tells this refusal from others. */
const PAYS_ANOTHER_WAY = 'You chose another way to pay.';

function approvalOf(entry: Entry): Record<string, unknown> {
  const { approval } = messageOf(entry);
  return isUnknownRecord(approval) ? approval : {};
}

const canPayWith = (methodId: string | undefined) =>
  methodId === undefined || WALLET.some(({ id, ineligibleReason }) => id === methodId && !ineligibleReason);

interface SpendAnswer {
  agentId: string;
  entryId: string;
  requestId: string;
  isApproved: boolean;
  payAnotherWay: boolean;
}

/** A Bot asks to pay with a single-use card, and the user answers. No money moves. */
export function virtualCards(
  { conversations }: CloudParts,
  passkeys: Passkeys,
): Required<Pick<CloudArea, 'commands'>> & { methods: ReturnType<typeof backendMethods> } {
  const isOpen =
    (requestId: string) =>
    (entry: Entry): boolean =>
      approvalOf(entry).requestId === requestId && approvalOf(entry).status === 'pending';

  function settle(
    account: CloudAccount,
    { agentId, entryId, requestId, isApproved, payAnotherWay }: SpendAnswer,
  ) {
    const status = isApproved ? 'approved' : 'denied';
    const denial = payAnotherWay && { denialMessage: PAYS_ANOTHER_WAY };
    return settleCard(
      { agentId, sessionId: '', entryId },
      {
        isOpen: isOpen(requestId),
        settled: (entry) => ({
          message: { ...messageOf(entry), approval: { ...approvalOf(entry), requestId, status, ...denial } },
        }),
        answer: payAnotherWay ? 'another way' : status,
      },
      conversations.of(account),
    );
  }

  return {
    methods: backendMethods('OrvoBotService', PaymentsMethods, {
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
      beginOrvoBotSpendApproval({ agentId, requestId, paymentMethodId }, context) {
        const account = callerOf(context);
        const transcript = account.transcript(account.bots.require(agentId).id);
        const asked = transcript.record.rows.find(({ entry }) => isOpen(requestId)(entry));
        if (!asked) throw new Refused('not-found', 'This request is no longer pending.');
        if (!approvalOf(asked.entry).needsPasskey) return {};
        if (passkeys.idsOf(account).length === 0) throw new Refused('conflict', 'Add a passkey first.');
        const { risesToCents, ...approval } = approvalOf(asked.entry);
        if (risesToCents) {
          const raised = {
            ...approval,
            amountCents: risesToCents,
            previousAmountCents: approval.amountCents,
          };
          transcript.update(asked.entry.id, { message: { ...messageOf(asked.entry), approval: raised } });
        }
        return passkeys.beginSpend(account, { requestId, paymentMethodId });
      },
      resolveOrvoBotVirtualCardApproval(answer, context) {
        const account = callerOf(context);
        const { agentId, entryId, requestId, paymentMethodId, attestation, payAnotherWay } = answer;
        const isApproved = answer.resolution === Resolution.APPROVED;
        if (!canPayWith(paymentMethodId))
          return { outcome: Outcome.FAILED, message: 'That payment method can’t be used.' };
        const asked = account.transcript(account.bots.require(agentId).id).find(entryId);
        const isConfirmed = passkeys.hasConfirmed(account, answer, attestation?.challengeId);
        if (isApproved && asked && approvalOf(asked).needsPasskey && !isConfirmed)
          return { outcome: Outcome.NEEDS_PASSKEY, enrolledCredentialIds: passkeys.idsOf(account) };
        const outcome = settle(account, { agentId, entryId, requestId, isApproved, payAnotherWay });
        if (outcome === 'closed')
          return { outcome: Outcome.FAILED, message: 'This request is no longer pending.' };
        if (!isApproved) return { outcome: Outcome.DENIED };
        return { outcome: Outcome.APPROVED, spendRequestId: `spend-${requestId}` };
      },
    }),
    // A Bot in the box asks for no passkey.
    commands: {
      resolveVirtualCardApproval({ args, account }) {
        const isApproved = args.resolution === 'approved';
        const outcome = settle(account, {
          agentId: textOf(args.agentId),
          entryId: textOf(args.entryId),
          requestId: textOf(args.requestId),
          isApproved,
          payAnotherWay: args.payAnotherWay === true,
        });
        if (outcome === 'closed') return { status: 'expired' };
        return { status: isApproved ? 'approved' : 'denied' };
      },
    } satisfies GatewayCommands,
  };
}

function viaMadrid(nowMs: number) {
  const day = dateIn(21, nowMs);
  return [
    {
      flightNumber: 'ZZ 310',
      origin: 'BRS',
      destination: 'MAD',
      departsAt: `${day}T07:15`,
      arrivesAt: `${day}T10:25`,
      durationMinutes: 130,
    },
    {
      flightNumber: 'ZZ 87',
      origin: 'MAD',
      destination: 'OPO',
      departsAt: `${day}T12:05`,
      arrivesAt: `${day}T12:15`,
      durationMinutes: 70,
    },
  ];
}

export function spendScripts({ websiteUrl }: CloudParts): Record<string, Script> {
  return {
    async buy(turn) {
      const picture = pictureAddressAt(websiteUrl());
      const words = turn.rest.split(/\s+/);
      const isFlight = words.includes('flight');
      const approval = {
        requestId: randomUUID(),
        status: 'pending',
        needsPasskey: !words.includes('plain'),
        amountCents: 19_000,
        ...(words.includes('changed') && { previousAmountCents: 18_600 }),
        // The amount rises while the user confirms it.
        ...(words.includes('rises') && { risesToCents: 21_000 }),
        currency: 'GBP',
        merchantName: 'Harbour Outfitters',
        merchantUrl: 'https://outfitters.example.test/checkout',
        context: 'The jacket and the flask for the coast walk',
        lineItems: [
          {
            kind: 'item',
            label: 'Squall rain jacket',
            detail: 'Ochre · M',
            amountCents: 12_800,
            imageUrl: picture('product', 'yellow jacket'),
          },
          {
            kind: 'item',
            label: 'Steel flask, 750 ml',
            detail: 'Moss',
            quantity: 2,
            amountCents: 5800,
            imageUrl: picture('product', 'green bottle'),
          },
          { kind: 'shipping', label: 'Delivery, by Thursday', amountCents: 400 },
        ],
        ...(isFlight && {
          merchantName: 'Heron Air',
          merchantUrl: 'https://heron-air.example.test/checkout',
          context: 'The flight to Porto',
          lineItems: [
            { kind: 'item', label: 'Standard fare', amountCents: 15_200 },
            { kind: 'tax', label: 'Taxes', amountCents: 3800 },
          ],
          flights: viaMadrid(turn.now()),
        }),
      };
      const answer = await turn.ask({
        message: { type: 'virtual-card-approval', approval },
        reason: `Pay £190.00 to ${approval.merchantName}?`,
      });
      if (answer === undefined) return;
      if (answer === 'another way') {
        const { merchantName: name, merchantUrl: url, context: title, currency } = approval;
        const total = { amount: approval.amountCents / 100, currency };
        const flights = isFlight ? viaMadrid(turn.now()) : undefined;
        await takeOrder(turn, {
          merchant: { name, url },
          items: [{ title, amount: total }],
          charges: [],
          total,
          flights,
        });
        return;
      }
      const thanks = isFlight
        ? 'Thank you, the flight is booked.'
        : 'Thank you, the jacket and the flask are on their way.';
      await turn.say(answer === 'approved' ? thanks : 'All right, I won’t buy that.', { pieces: 5 });
    },
  };
}
