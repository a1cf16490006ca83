import { useEffect } from 'react';
import type { Order } from '../../../card-formats/orders/order.ts';
import type { ShipTo } from '../../../card-formats/orders/orderLines.ts';
import type { PurchasePayment } from '../../../card-formats/orders/payment.ts';
import { PURCHASE_LIMITS } from '../../../card-formats/orders/purchaseLimits.ts';
import type { VaultCard, VaultCredential } from '../../../contracts/host/vault.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useLocalAnswer } from '../../chat/answers/useLocalAnswer.ts';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { useFeatureGate } from '../../client/experiments/featureGates.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { brandNameOf } from '../vault/cards/cardTitle.ts';
import { usePayingWallets } from '../vault/pane/useWallets.ts';
import { addressLineOf, shippingLineOf } from '../vault/parts/addressFields.ts';
import { VAULT_GATE } from '../vault/photo-screening/screenCardPhotos.ts';

/** The id of what the Bot has put into the checkout. */
export const OFFERED = 'offered';

export interface ContactChoice {
  id: string;
  /** Absent when nothing is shipped. */
  shipTo: ShipTo | undefined;
}

export interface PaymentChoice {
  id: string;
  payment: PurchasePayment;
  cardName?: string | undefined;
}

type CardName = Pick<VaultCard, 'brand' | 'last4'>;

export const shipsSomething = ({ flights, stay, bulkPayments, requiresShipping }: Order): boolean =>
  !flights && !stay && !bulkPayments && requiresShipping !== false;

const { shipName, address: addressChars } = PURCHASE_LIMITS.chars;

/** In the answer, the name ends at the first comma, so it can't contain any. */
const shipToOf = (name: string, address: string): ShipTo => ({
  name: name
    .replace(/[,\s]+/g, ' ')
    .trim()
    .slice(0, shipName),
  address: address.slice(0, addressChars),
});

const isSameCard = (a: CardName, b: CardName): boolean =>
  a.last4 === b.last4 && brandNameOf(a.brand) === brandNameOf(b.brand);

/**
 * A Bot can name one card and give the id of another. The vault then says what the card with that id is called. Until
 * the vault is read, the id is dropped, so that the card is the one whose name the user sees.
 */
function asInVault(
  payment: PurchasePayment,
  credentials: readonly VaultCredential[] | undefined,
): PurchasePayment {
  if (payment.method !== 'vault_card') return payment;
  if (!credentials) {
    const { cardId, ...named } = payment;
    return cardId === undefined ? payment : named;
  }
  const card = credentials.find(({ id }) => id === payment.cardId)?.card;
  return card && !isSameCard(card, payment) ? { ...payment, brand: card.brand, last4: card.last4 } : payment;
}

/** What the order can be paid with and where it can be shipped: the Bot's offer, and what the vault has. */
export function useOrderChoices(entryId: string, order: Order, proposed: PurchasePayment) {
  const { agentId } = useTranscriptInteractions();
  const { orvoBotVault } = useClient();
  const hasVault = useFeatureGate(VAULT_GATE);
  const choice = useLocalAnswer('order-choice', agentId, entryId);
  const { paymentId, contactId } = choice.value ?? {};
  const paying = usePayingWallets(paymentId);
  useEffect(() => {
    if (hasVault) void orvoBotVault.load();
  }, [hasVault, orvoBotVault]);
  const vault = useStore(orvoBotVault.snapshots);
  const credentials: readonly VaultCredential[] = shownValue(vault) ?? [];
  const saved = useStore(orvoBotVault.savedAddresses);

  const offered = asInVault(proposed, hasVault ? shownValue(vault) : []);
  const isOffered = ({ id, card }: VaultCredential) =>
    offered.method === 'vault_card' &&
    card !== undefined &&
    (offered.cardId ? offered.cardId === id : isSameCard(card, offered));
  const nameOf = (credential: VaultCredential | undefined) => credential?.card?.nickname.trim() || undefined;

  const payments: PaymentChoice[] = [
    { id: OFFERED, payment: offered, cardName: nameOf(credentials.find(isOffered)) },
    ...credentials.flatMap((credential): PaymentChoice[] => {
      const { id, card } = credential;
      if (!card || isOffered(credential)) return [];
      const payment = { method: 'vault_card', brand: card.brand, last4: card.last4, cardId: id } as const;
      return [{ id, payment, cardName: nameOf(credential) }];
    }),
    // A wallet makes a card for one merchant, so it can't pay several.
    ...(order.bulkPayments ? [] : paying.wallets)
      .filter(({ wallet }) => wallet !== offered.method)
      .map(({ wallet }): PaymentChoice => ({ id: wallet, payment: { method: wallet } })),
  ];
  const addresses = saved.map(({ id, title, contact }) => {
    const shipTo = shipToOf(contact.name || title, shippingLineOf(contact));
    const isSameAddress = [addressLineOf(contact), shipTo.address].includes(order.shipTo?.address ?? '');
    // Somebody else can live there too.
    const isSomebodyElse = contact.name !== '' && shipTo.name !== order.shipTo?.name;
    return { id, shipTo, isOffered: isSameAddress && !isSomebodyElse };
  });
  const contacts: ContactChoice[] = [
    { id: OFFERED, shipTo: order.shipTo },
    ...addresses.filter((address) => !address.isOffered),
  ];
  const change = (changed: { paymentId?: string; contactId?: string }) =>
    choice.record({ ...choice.peek(), ...changed });
  const payment = payments.find(({ id }) => id === paymentId);
  const contact = contacts.find(({ id }) => id === contactId);
  // A saved card or address that equals the Bot's offer isn't listed, but may still be the chosen one.
  const isPaymentMissing =
    paymentId !== undefined &&
    !payment &&
    paymentId !== offered.method &&
    !credentials.some(({ id }) => id === paymentId);
  const isContactMissing = contactId !== undefined && !contact && !saved.some(({ id }) => id === contactId);
  const isMissing = isPaymentMissing || isContactMissing;
  const canTellGone = hasVault && vault.status === 'ready';
  // It may have been added in another window, and this window's vault doesn't have it yet.
  useEffect(() => {
    if (isMissing) orvoBotVault.noteChanged();
  }, [isMissing, orvoBotVault]);
  return {
    hasVault,
    payments,
    contacts,
    payment: payment ?? payments[0]!,
    contact: contact ?? contacts[0]!,
    /**
     * What the user chose hasn't been read yet, can't be read, or is gone. The Bot's offer mustn't replace it unasked.
     */
    isChoiceOutOfReach: hasVault && (isMissing || paying.isAwaited),
    /** Removed since it was chosen, so that the user has to choose again. */
    isPaymentGone: canTellGone && isPaymentMissing,
    isContactGone: canTellGone && isContactMissing,
    choosePayment: (id: string) => change({ paymentId: id }),
    chooseContact: (id: string) => change({ contactId: id }),
    /**
     * Call it before the vault opens: if the user changes or removes the offered card or address there, that counts for
     * this order too.
     */
    followVault() {
      const [card, address] = [credentials.find(isOffered), addresses.find((each) => each.isOffered)];
      change({
        ...(card && (paymentId ?? OFFERED) === OFFERED && { paymentId: card.id }),
        ...(address && (contactId ?? OFFERED) === OFFERED && { contactId: address.id }),
      });
    },
  };
}
