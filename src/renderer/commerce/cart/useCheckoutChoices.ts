import { useEffect } from 'react';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useFeatureGate } from '../../client/experiments/featureGates.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { cardTitleOf } from '../vault/cards/cardTitle.ts';
import { isAwaited, useWallets } from '../vault/pane/useWallets.ts';
import { paymentMethodIdOf } from '../vault/paymentMethodId.ts';
import { VAULT_GATE } from '../vault/photo-screening/screenCardPhotos.ts';
import type { CheckoutOptions } from './checkoutPrompt.ts';
import { text } from './messages.ts';

interface PaymentChoice {
  id: string;
  label: string;
  payment: NonNullable<CheckoutOptions['payment']>;
}

/** The means of payment and the addresses that the user has saved. */
export function useCheckoutChoices() {
  const say = useTranslate();
  const { orvoBotVault } = useClient();
  const { defaultPayment } = orvoBotVault;
  const hasVault = useFeatureGate(VAULT_GATE);
  const wallets = useWallets();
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
  if (!hasVault) return { payments: [], preferredId: undefined, addresses: [], isLoading: false };

  const payments = [
    ...(credentials ?? []).flatMap(({ id, card }): PaymentChoice[] => {
      if (!card) return [];
      const title = cardTitleOf(card, say);
      const name = `my saved card ${title}, ending in ${card.last4}`;
      const label = say(text.cardEnding, { title, last4: card.last4 });
      return [{ id, label, payment: { kind: 'vault_card', name } }];
    }),
    ...wallets.connected.map(
      ({ wallet, name }): PaymentChoice => ({ id: wallet, label: name, payment: { kind: wallet, name } }),
    ),
  ];
  const isWalletAwaited = wallets.isLoading && Boolean(preferred) && preferred?.kind !== 'vault_card';
  return {
    payments,
    preferredId: preferred && paymentMethodIdOf(preferred),
    addresses,
    /** What the user pays with by default isn't known yet. */
    isLoading: isVaultAwaited || isDefaultAwaited || isWalletAwaited,
  };
}
