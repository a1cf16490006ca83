import { createClient, type Transport } from '@connectrpc/connect';
import type {
  BillingAddress,
  BillingInformation,
  PaymentMethodsEdge,
  SetupAction,
} from '../../client/credits/prepaid.ts';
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

export const wireAddress = ({ addressLines = [], ...address }: BillingAddress) => ({
  ...address,
  addressLines: [...addressLines],
});

const wireInformation = ({ billingAddress, ...information }: BillingInformation) => ({
  ...information,
  ...(billingAddress && { billingAddress: wireAddress(billingAddress) }),
});

export const setupActionOf = (clientSecret: string): SetupAction => ({
  kind: 'stripe-setup-action',
  clientSecret,
});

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
    async attachPaymentMethod({ paymentMethodId, idempotencyKey, makeDefault = false, ...information }) {
      const card = { token: paymentMethodId, idempotencyKey, makeDefault };
      const { result } = await asked(
        service.attachPaymentMethod({ ...card, ...wireInformation(information) }),
      );
      switch (result.case) {
        case 'paymentMethod':
          return { kind: 'attached', paymentMethodId: result.value.paymentMethodId };
        case 'clientSecret':
          return { kind: 'action-required', action: setupActionOf(result.value) };
        case 'declineReason':
          throw new CommerceBusinessError('CARD_DECLINED', `The card was declined: ${result.value}`, {
            retriable: true,
            declineReason: result.value,
          });
        case undefined:
          throw new CommerceBusinessError('TRANSPORT_FAILURE', 'The reply says nothing about the card', {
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
      const answer = await asked(service.getBillingInformation({ paymentMethodId }));
      const { billingName, billingEmail, billingAddress, taxId } = answer;
      return {
        ...(billingName && { billingName }),
        ...(billingEmail && { billingEmail }),
        ...(billingAddress && { billingAddress: addressOf(billingAddress) }),
        ...(taxId && { taxId: { type: taxId.type, value: taxId.value } }),
      };
    },
    async setPaymentMethodBillingAddress({ paymentMethodId, ...information }) {
      await asked(
        service.setBillingInformation({ paymentMethodId, information: wireInformation(information) }),
      );
    },
    async searchAddresses({ query, regionCode }) {
      const { suggestions } = await asked(service.searchAddresses({ query, regionCode }));
      return suggestions.map(({ id, mainText, secondaryText, address }) => ({
        id,
        mainText,
        secondaryText,
        ...(address && { address: addressOf(address) }),
      }));
    },
  };
}
