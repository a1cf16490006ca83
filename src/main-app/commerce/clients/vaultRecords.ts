import type { PaymentMethod } from '../../../contracts/host/methods/vault.ts';
import type { LoginImport, VaultCard, VaultContact, VaultCredential } from '../../../contracts/host/vault.ts';
import type { PostalAddress } from '../../../foundation/model/postal/postalAddresses.ts';
import {
  type OrvoBotPaymentMethodRef,
  OrvoBotPaymentWallet as Wallet,
  type OrvoBotVaultCard,
  type OrvoBotVaultContact,
  OrvoBotVaultCreateRefusal,
  type OrvoBotVaultCreateResult,
  type OrvoBotVaultCredential,
  OrvoBotVaultItemManager as Manager,
} from '../../../proto/duzaziru/v1/vault_pb.js';
import { BotProtocolError } from '../../bot-services/clients/botClient.ts';

export function credentialOf(wire: OrvoBotVaultCredential): VaultCredential {
  const { id, title, username, notes, card, contact, managedBy } = wire;
  return {
    id,
    title,
    username,
    notes,
    sites: [...wire.sites],
    ...(card && { card: cardOf(card) }),
    ...(contact && { contact: contactOf(contact) }),
    ...(managedBy !== Manager.UNSPECIFIED && {
      managedBy: managedBy === Manager.ORVO_BOT_EMAIL ? 'orvo-bot-email' : 'unknown',
    }),
    createdAtMs: Number(wire.createdAtMs),
    updatedAtMs: Number(wire.updatedAtMs),
  };
}

function addressOf(wire: Partial<PostalAddress> = {}): PostalAddress {
  const { line1 = '', line2 = '', city = '', region = '', postalCode = '', country = '' } = wire;
  return { line1, line2, city, region, postalCode, country };
}

function cardOf(wire: OrvoBotVaultCard): VaultCard {
  const { brand, last4, expMonth, expYear, holderName, nickname, billingAddressId } = wire;
  const billingAddress = addressOf(wire.billingAddress);
  return { brand, last4, expMonth, expYear, holderName, nickname, billingAddressId, billingAddress };
}

const contactOf = ({ address, email, more }: OrvoBotVaultContact): VaultContact => ({
  name: address?.name ?? '',
  ...addressOf(address),
  phone: address?.phone ?? '',
  email,
  ...(more && { more: { emails: [...more.emails], phones: [...more.phones] } }),
});

export function loginImportOf({ result, refusal }: OrvoBotVaultCreateResult): LoginImport {
  if (result.case === 'credential') return { kind: 'imported' };
  if (result.case === undefined)
    throw new BotProtocolError(
      'BatchCreateOrvoBotVaultCredentials returned a result with neither a credential nor an error',
    );
  return refusal === OrvoBotVaultCreateRefusal.VAULT_FULL
    ? { kind: 'vault_full' }
    : { kind: 'refused', message: result.value };
}

const WALLETS = { zell_money: Wallet.ZELL_MONEY, stripe_link: Wallet.STRIPE_LINK, shop_pay: Wallet.SHOP_PAY };
const WALLET_KINDS = ['zell_money', 'stripe_link', 'shop_pay'] as const;

export function paymentMethodOf(wire: OrvoBotPaymentMethodRef | undefined): PaymentMethod | null {
  if (wire?.method.case === 'vaultCardId') return { kind: 'vault_card', credentialId: wire.method.value };
  const kind = WALLET_KINDS.find((wallet) => WALLETS[wallet] === wire?.method.value);
  return kind ? { kind } : null;
}

export const wirePaymentMethodOf = (method: PaymentMethod): Pick<OrvoBotPaymentMethodRef, 'method'> => ({
  method:
    method.kind === 'vault_card'
      ? { case: 'vaultCardId', value: method.credentialId }
      : { case: 'wallet', value: WALLETS[method.kind] },
});
