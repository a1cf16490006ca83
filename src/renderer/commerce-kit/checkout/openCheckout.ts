import type { CheckoutHandle } from '../client/checkoutHandle.ts';
import type { CommerceClient } from '../client/commerceClient.ts';
import type { CheckoutSession, PlanChangeRequest } from '../client/commerceEdge.ts';
import type { CheckoutInput, CheckoutOptions, CheckoutState } from './checkoutState.ts';
import { createCheckoutMachine } from './machine.ts';
import { createPlanChangePath, createSessionCheckoutPath } from './paths.ts';

export interface PlanPurchase
  extends Omit<
    CheckoutOptions,
    | 'path'
    | 'claimPayment'
    | 'attachPaymentMethod'
    | 'linkZellMoney'
    | 'estimateTax'
    | 'writeBusinessDetails'
    | 'preparedSession'
  > {
  /** For a plan that takes the place of another one. Without it, a plan is bought. */
  change?: PlanChangeRequest;
  getSessionToken(isFresh: boolean): Promise<string>;
  preparedSession?: Pick<CheckoutSession, 'sessionToken' | 'expiresAt'>;
  fid?: string;
  /** From now on, the new payment method is one of the saved ones. */
  onMethodSaved?(paymentMethodId: string): void;
}

/** A checkout with all that the client's service offers for it. */
export function openCheckout(
  client: CommerceClient,
  { change, getSessionToken, fid, onMethodSaved, ...purchase }: PlanPurchase,
): CheckoutHandle<CheckoutState, CheckoutInput> {
  const { edge } = client;
  const { selections, platform, teamId, preparedSession } = purchase;
  const ofTeam = teamId === undefined ? {} : { teamId };
  const path = change
    ? createPlanChangePath(client, change)
    : client.refuseHeldPlans(
        createSessionCheckoutPath({
          edge,
          selections,
          platform,
          getSessionToken,
          ...(preparedSession && { preparedSession }),
          ...(fid && { fid }),
        }),
        { selections, ...ofTeam },
      );
  return client.startCheckout(
    (claimPayment) =>
      createCheckoutMachine({
        ...purchase,
        path,
        claimPayment,
        async attachPaymentMethod(request) {
          const answer = await client.attachPaymentMethod({ ...request, ...ofTeam, provider: platform });
          if (answer.kind === 'attached') onMethodSaved?.(answer.paymentMethodId);
          return answer;
        },
        ...(edge.linkZellMoney && { linkZellMoney: edge.linkZellMoney }),
        ...(edge.estimateTax && { estimateTax: edge.estimateTax }),
        ...(edge.setPaymentMethodBillingAddress && {
          writeBusinessDetails: ({ platform: provider, ...details }) =>
            client.setPaymentMethodBillingAddress({ provider, ...details }),
        }),
      }),
    { claimsPayment: true, ...(preparedSession && { sessionToken: preparedSession.sessionToken }) },
  );
}
