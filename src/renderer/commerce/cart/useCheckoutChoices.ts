import { useEffect } from 'react';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useFeatureGate } from '../../client/experiments/featureGates.ts';
import { isAwaited } from '../../client/reads/readStates.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { cardTitleOf } from '../vault/cards/cardTitle.ts';
import { usePayingWallets } from '../vault/pane/useWallets.ts';
import { paymentMethodIdOf } from '../vault/paymentMethodId.ts';
import { VAULT_GATE } from '../vault/photo-screening/screenCardPhotos.ts';
import type { CheckoutOptions } from './checkoutPrompt.ts';
import { text } from './messages.ts';

interface PaymentChoice {
  id: string;
  label: string;
  payment: NonNullable<CheckoutOptions['payment']>;
}

/** The means of payment and the addresses that the user has saved. Unless one is chosen, the default pays. */
export function useCheckoutChoices(chosenId: string | undefined) {
  const say = useTranslate();
  const { orvoBotVault } = useClient();
  const { defaultPayment } = orvoBotVault;
  const hasVault = useFeatureGate(VAULT_GATE);
  useEffect(() => {
    if (!hasVault) return;
    void orvoBotVault.load();
    void defaultPayment.load();
  }, [hasVault, orvoBotVault, defaultPayment]);
  const credentials = useStoreSelector(orvoBotVault.snapshots, (state) => shownValue(state));
  const preferred = useStoreSelector(defaultPayment.snapshots, (state) => shownValue(state));
  const isVaultAwaited = useStoreSelector(orvoBotVault.snapshots, isAwaited);
  const isDefaultAwaited = useStoreSelector(defaultPayment.snapshots, isAwaited);
  const addresses = useStoreSelector(orvoBotVault.savedAddresses, (saved) => saved);
  const payingId = chosenId ?? (preferred && paymentMethodIdOf(preferred));
  const paying = usePayingWallets(payingId);
  if (!hasVault) return { payments: [], payment: undefined, addresses: [], isLoading: false };

  const payments = [
    ...(credentials ?? []).flatMap(({ id, card }): PaymentChoice[] => {
      if (!card) return [];
      const title = cardTitleOf(card, say);
      const name = `my saved card ${title}, ending in ${card.last4}`;
      const label = say(text.cardEnding, { title, last4: card.last4 });
      return [{ id, label, payment: { kind: 'vault_card', name } }];
    }),
    ...paying.wallets.map(
      ({ wallet, name }): PaymentChoice => ({ id: wallet, label: name, payment: { kind: wallet, name } }),
    ),
  ];
  return {
    payments,
    payment: payments.find(({ id }) => id === payingId),
    // Addresses that were saved without a label are all titled with the user's name, so the street tells them apart.
    addresses: addresses.map(({ id, title, contact }) => ({
      id,
      label: [...new Set([title, contact.line1])].join(', '),
    })),
    /** What the user pays with, or where it goes, isn't known yet. */
    isLoading: isVaultAwaited || paying.isAwaited || (chosenId === undefined && isDefaultAwaited),
  };
}
