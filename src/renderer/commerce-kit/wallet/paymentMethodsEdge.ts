import { createClient, type Transport } from '@connectrpc/connect';
import type { BillingAddress, PaymentMethodsEdge } from '../../client/payments/prepaid.ts';
import {
  type BillingAddress as WireAddress,
  PaymentMethods,
} from '../../../proto/orvo_build_billing/payment_methods_pb.js';
import { PrepaidBilling } from '../../../proto/orvo_build_billing/prepaid_pb.js';
import { CommerceBusinessError } from '../businessError.ts';
import { paymentMethodOf } from './balanceChange.ts';
import { asked } from './serviceFailures.ts';

const addressOf = (address: WireAddress): BillingAddress => {
  const { regionCode, postalCode, administrativeAreaCode, addressLines, locality } = address;
  return {
    regionCode,
    postalCode,
    ...(administrativeAreaCode && { administrativeAreaCode }),
    ...(addressLines.length > 0 && { addressLines }),
    ...(locality && { locality }),
  };
};

/** The cards that pay for the wallet. */
export function createPaymentMethodsEdge(transport: Transport): PaymentMethodsEdge {
  const billing = createClient(PrepaidBilling, transport);
  const service = createClient(PaymentMethods, transport);
  return {
    async listPaymentMethods() {
      return (await asked(billing.listPaymentMethods({}))).paymentMethods.map(paymentMethodOf);
    },
    async getStripePublishableKey() {
      return (await asked(service.getCardEntry({}))).publishableKey;
    },
    async attachPaymentMethod({ paymentMethodId, idempotencyKey, billingAddress, makeDefault = false }) {
      const { result } = await asked(
        service.attachPaymentMethod({
          ...{ token: paymentMethodId, idempotencyKey, makeDefault },
          ...(billingAddress && {
            billingAddress: { ...billingAddress, addressLines: [...(billingAddress.addressLines ?? [])] },
          }),
        }),
      );
      switch (result.case) {
        case 'paymentMethod':
          return { kind: 'attached', paymentMethodId: result.value.paymentMethodId };
        case 'clientSecret':
          return {
            kind: 'action-required',
            action: { kind: 'stripe-setup-action', clientSecret: result.value },
          };
        case 'declineReason':
          throw new CommerceBusinessError('CARD_DECLINED', `The card was declined: ${result.value}`, {
            retriable: true,
            declineReason: result.value,
          });
        case undefined:
          throw new CommerceBusinessError('TRANSPORT_FAILURE', 'The service said nothing of the card', {
            retriable: true,
          });
      }
    },
    async setDefaultPaymentMethod({ paymentMethodId }) {
      await asked(service.setDefaultPaymentMethod({ paymentMethodId }));
    },
    async removePaymentMethod({ paymentMethodId }) {
      await asked(service.removePaymentMethod({ paymentMethodId }));
    },
    async getPaymentMethodBillingAddress({ paymentMethodId }) {
      const { billingAddress } = await asked(service.getBillingInformation({ paymentMethodId }));
      return billingAddress ? { billingAddress: addressOf(billingAddress) } : {};
    },
  };
}
