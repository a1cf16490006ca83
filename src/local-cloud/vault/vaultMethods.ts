import type { HandlerContext } from '@connectrpc/connect';
import { VAULT_LOGINS_A_BATCH } from '../../contracts/host/vault.ts';
import { withoutAbsent } from '../../foundation/withoutAbsent.ts';
import {
  type OrvoBotPaymentMethodRef,
  type OrvoBotVaultCardBillingAddress,
  OrvoBotVaultCreateRefusal as Refusal,
  OrvoBotVaultItemKind as Kind,
  OrvoBotVaultItemManager as Manager,
  VaultMethods,
} from '../../proto/duzaziru/v1/vault_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import type { CloudParts } from '../parts.ts';
import { requireBotFor } from '../sharing/botAccess.ts';
import { Refused } from '../world/refused.ts';
import { kindOf, VaultFull, type VaultItem, vaultOf } from './vaultItems.ts';

const KINDS = { login: Kind.LOGIN, card: Kind.CARD, contact: Kind.CONTACT } as const;

function wireItemOf(item: VaultItem) {
  const { id, title, username, notes, sites, card, contact } = item;
  const managedBy = item.managedBy === 'orvo-bot-email' ? Manager.ORVO_BOT_EMAIL : Manager.UNSPECIFIED;
  const times = { createdAtMs: BigInt(item.createdAtMs), updatedAtMs: BigInt(item.updatedAtMs) };
  const wireContact = contact && {
    address: contact,
    email: contact.email,
    more: contact.more,
    defaultShipping: contact.defaultShipping,
  };
  return {
    id,
    title,
    username,
    notes,
    sites,
    card,
    contact: wireContact,
    kind: KINDS[kindOf(item)],
    managedBy,
    ...times,
  };
}

function addressOf(wire: Partial<OrvoBotVaultCardBillingAddress> = {}) {
  const { line1 = '', line2 = '', city = '', region = '', postalCode = '', country = '' } = wire;
  return { line1, line2, city, region, postalCode, country };
}

export function vaultMethods(parts: CloudParts) {
  /** The user's own vault, or a Bot's, which is kept in its owner's account. */
  const vault = (context: HandlerContext, agentId = '', need: 'use' | 'manage' = 'manage') => {
    const caller = callerOf(context);
    if (agentId === '') return vaultOf(caller, parts);
    const { owner, bot } = requireBotFor(caller, agentId, need);
    return vaultOf(owner, parts, bot.id);
  };
  const paymentOf = (context: HandlerContext) =>
    callerOf(context).keep<{ method?: OrvoBotPaymentMethodRef['method'] }>(
      'default payment method',
      () => ({}),
    );
  const paymentReply = (context: HandlerContext) => {
    const { method } = paymentOf(context);
    return { method: method && { method } };
  };

  return backendMethods('OrvoBotService', VaultMethods, {
    listOrvoBotVaultCredentials({ includeKinds, includeManaged, agentId }, context) {
      const kinds = includeKinds.length > 0 ? includeKinds : [Kind.LOGIN];
      const items = vault(context, agentId, 'use').list().map(wireItemOf);
      const isListed = ({ kind, managedBy }: (typeof items)[number]) =>
        kinds.includes(kind) && (includeManaged || managedBy === Manager.UNSPECIFIED);
      return { credentials: items.filter(isListed) };
    },
    putOrvoBotVaultCredential: (login, context) => ({
      credential: wireItemOf(vault(context, login.agentId).putLogin(login.id, login)),
    }),
    batchCreateOrvoBotVaultCredentials({ logins }, context) {
      if (logins.length > VAULT_LOGINS_A_BATCH)
        throw new Refused('invalid', 'That is too many logins at once.');
      const results = logins.map((login) => {
        try {
          return {
            result: { case: 'credential', value: wireItemOf(vault(context).putLogin('', login)) },
          } as const;
        } catch (error) {
          if (!(error instanceof Refused)) throw error;
          const refusal = error instanceof VaultFull ? Refusal.VAULT_FULL : Refusal.UNSPECIFIED;
          return { result: { case: 'error', value: error.message }, refusal } as const;
        }
      });
      return { results };
    },
    createOrvoBotVaultCard({ values }, context) {
      const { cc_number: number = '', cc_exp: expiry = '' } = values;
      if (/\D/.test(number) || !expiry.includes('/'))
        throw new Refused('invalid', 'Send the number as digits, and the expiry with a slash.');
      return { credential: wireItemOf(vault(context).addCard(values)) };
    },
    updateOrvoBotVaultCard(
      { id, holderName, expiry, billingAddress, billingAddressId, nickname, notes },
      context,
    ) {
      const given = withoutAbsent({ billingAddressId, nickname, notes });
      const card = { holderName, expiry, billingAddress: addressOf(billingAddress), ...given };
      return { credential: wireItemOf(vault(context).updateCard(id, card)) };
    },
    putOrvoBotVaultItem({ item, notes }, context) {
      if (!item?.contact) throw new Refused('invalid', 'Only contacts are saved this way here.');
      const { address, email, more, defaultShipping } = item.contact;
      const contact = {
        ...addressOf(address),
        name: address?.name ?? '',
        phone: address?.phone ?? '',
        email,
        defaultShipping,
        ...(more && { more: { emails: more.emails, phones: more.phones } }),
      };
      const fields = { title: item.title, contact, ...withoutAbsent({ notes }) };
      return { item: wireItemOf(vault(context).putContact(item.id, fields)) };
    },
    deleteOrvoBotVaultCredential({ id, agentId }, context) {
      vault(context, agentId).remove(id);
      const payment = paymentOf(context);
      if (payment.method?.value === id) delete payment.method;
      return {};
    },
    getOrvoBotDefaultPaymentMethod: (_, context) => paymentReply(context),
    setOrvoBotDefaultPaymentMethod({ method: chosen }, context) {
      if (chosen?.method.case === 'vaultCardId') vault(context).require(chosen.method.value, 'card');
      paymentOf(context).method = chosen?.method;
      return paymentReply(context);
    },
  });
}
