import type { VaultCard } from '../../../../contracts/host/vault.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { paymentNetworkOf } from '../../../chat/cards/images/paymentLogos.ts';
import { text } from './messages.ts';

const NETWORK_NAMES = {
  amex: 'American Express',
  visa: 'Visa',
  mastercard: 'Mastercard',
  discover: 'Discover',
};

/** The network's name, which isn't translated. Another brand stays as the backend names it. */
export const brandNameOf = (brand: string): string => {
  const network = paymentNetworkOf(brand);
  return network ? NETWORK_NAMES[network] : brand.trim();
};

export const cardTitleOf = (
  { nickname, brand }: Pick<VaultCard, 'nickname' | 'brand'>,
  say: Texts['say'],
): string => nickname.trim() || brandNameOf(brand) || say(text.card);
