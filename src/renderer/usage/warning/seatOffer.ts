import type { AccountCta } from '../../../contracts/host/usage.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import type { DashboardActionState } from '../../client/usage/dashboardActions.ts';
import type { KitBannerAction } from '../../platform/app-kit/banner/bannerModel.ts';
import { text } from './messages.ts';

export type SeatOffer =
  | { kind: 'own-seat' | 'request'; cta: AccountCta }
  /** A better seat was asked for already. */
  | { kind: 'sent' }
  | { kind: 'none' }
  /** It isn't known yet what the backend offers. */
  | { kind: 'unknown' };

export type SeatIntent = { kind: 'upgrade' | 'request-seat-upgrade' };

/** How somebody on a team's seat gets more: by a better seat of their own, or through an admin. */
export function seatOfferOf(
  upgradeCtas: readonly AccountCta[] | undefined,
  isRequestSent: boolean,
): SeatOffer {
  if (!upgradeCtas) return { kind: isRequestSent ? 'sent' : 'unknown' };
  const own = upgradeCtas.find(({ kind, disabled }) => kind === 'upgrade-to-premium-seat' && !disabled);
  if (own) return { kind: 'own-seat', cta: own };
  const request = upgradeCtas.find(({ kind }) => kind === 'request-premium-seat');
  if (isRequestSent || request?.disabled) return { kind: 'sent' };
  if (!request) return { kind: 'none' };
  const { action } = request;
  if (action.kind === 'open-url') return { kind: 'request', cta: request };
  const args = { ...action.args, requestOrigin: 'usage-warning' };
  return { kind: 'request', cta: { ...request, action: { ...action, args } } };
}

export function seatOfferActions(
  { say }: Texts,
  offer: SeatOffer,
  { isPending, notice }: DashboardActionState,
): KitBannerAction<SeatIntent>[] {
  if (offer.kind !== 'own-seat' && offer.kind !== 'request') return [];
  const isOwn = offer.kind === 'own-seat';
  return [
    {
      kind: 'button',
      emphasis: 'primary',
      label: isOwn ? offer.cta.label : say(text.requestMoreUsage),
      intent: { kind: isOwn ? 'upgrade' : 'request-seat-upgrade' },
      availability: isPending ? 'busy' : 'ready',
      ...(notice?.tone === 'error' && { note: notice.text, noteTone: 'error' }),
    },
  ];
}
