import type { PaymentMethodsEdge } from '../../client/credits/prepaid.ts';
import { CommerceBusinessError } from '../businessError.ts';
import { type CommerceClient, createCommerceClient } from './commerceClient.ts';
import type { CommerceEdge } from './commerceEdge.ts';

const PREPAID_ONLY_COMMERCE_CODE = 'PREPAID_ONLY';

/** This app sells credits alone: subscriptions are looked after on the web. */
export function createPrepaidOnlyCommerceEdge(): CommerceEdge {
  const refuse = (activity: string) => async (): Promise<never> => {
    throw new CommerceBusinessError(
      PREPAID_ONLY_COMMERCE_CODE,
      `This app serves the prepaid wallet only, not ${activity}`,
      { retriable: false },
    );
  };
  const checkout = refuse('checkout');
  const purchase = refuse('purchasing a subscription');
  return {
    capabilities: { authed: true },
    browse: refuse('browsing the catalog'),
    createCheckoutSession: checkout,
    adoptCheckoutSession: checkout,
    getCartForSession: checkout,
    attachPaymentMethod: refuse('attaching a payment method'),
    acquire: purchase,
    getAcquisitionStatus: purchase,
    getSubscriptions: refuse('reading subscriptions'),
    cancelSubscription: refuse('cancelling a subscription'),
    listPaymentMethods: refuse('listing payment methods'),
  };
}

/** `paymentMethods`: those of the wallet, where they can be changed here. */
export const createPrepaidOnlyCommerceClient = (paymentMethods?: PaymentMethodsEdge): CommerceClient =>
  createCommerceClient({ edge: { ...createPrepaidOnlyCommerceEdge(), ...paymentMethods } });
