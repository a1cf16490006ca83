import type { FlightSearch } from '../../../../card-formats/flights/flightSearch.ts';
import type { FlightsCard } from '../../../../card-formats/flights/flights.ts';
import type { FlightOffer } from '../../../../card-formats/flights/offer.ts';
import { FLIGHT_PAGE_SIZE } from '../pageSizes.ts';
import { deltaBadgesOf, flightDefaultTabBadges, lowestBy, type OfferBadges, priceOf } from './offerRanks.ts';

type Group = FlightsCard['groups'][number];

export interface OfferTab extends Pick<Group, 'search' | 'changes'> {
  id: string;
  kind: Group['kind'] | 'recommended';
  offers: readonly FlightOffer[];
  best: FlightOffer | undefined;
  badges: OfferBadges;
  /** Whether its rows must show their dates. */
  isDated: boolean;
}

const labelledBestOf = (offers: readonly FlightOffer[]) =>
  offers.find(({ labels }) => labels.includes('best'));

const isOnSearchedDates = ({ journeys }: FlightOffer, search: FlightSearch) =>
  journeys.every(({ departLocal }, index) => departLocal.slice(0, 10) === search.journeys[index]?.date);

/** Kept offers from further down take the last places of the first page. Otherwise the Bot's order holds. */
function withKeptOnFirstPage(offers: readonly FlightOffer[], isKept: (offer: FlightOffer) => boolean) {
  const fillers = offers.filter((offer) => !isKept(offer));
  const later = fillers.slice(FLIGHT_PAGE_SIZE - (offers.length - fillers.length));
  return [...offers.filter((offer) => !later.includes(offer)), ...later];
}

export function flightOfferTabsOf(card: FlightsCard): { tabs: OfferTab[]; defaultTabId: string } {
  const byId = new Map(card.offers.map((offer) => [offer.id, offer]));
  const offersOf = (ids: readonly string[] = []) => ids.flatMap((id) => byId.get(id) ?? []);
  const groups = card.groups.map(({ ref, offerIds, ...group }) => ({
    ...group,
    id: ref,
    offers: offersOf(offerIds),
  }));
  const recommended = {
    id: 'recommended',
    kind: 'recommended' as const,
    offers: offersOf(card.recommended),
    search: card.search,
    changes: {},
  };
  const hasRecommended = recommended.offers.length > 0;
  // A group's ref is the Bot's to choose, and two tabs must not share an id.
  while (hasRecommended && groups.some(({ id }) => id === recommended.id)) recommended.id += '*';
  const all = hasRecommended ? [recommended, ...groups] : groups;
  const exact = groups.find(({ kind }) => kind === 'exact');
  const first = hasRecommended ? recommended : (exact ?? groups[0]);
  if (!first) return { tabs: [], defaultTabId: recommended.id };

  const pool = [...new Set(all.flatMap(({ offers }) => offers))];
  const bestId = labelledBestOf((hasRecommended ? exact : first)?.offers ?? [])?.id;
  const badges = flightDefaultTabBadges(first.offers, pool, bestId);
  const reference = first.offers.find(({ id }) => id === bestId) ?? first.offers[0];
  const tabs = all.map((tab) => {
    const best = labelledBestOf(tab.offers) ?? lowestBy(tab.offers, priceOf);
    return {
      ...tab,
      best,
      offers: withKeptOnFirstPage(
        tab.offers,
        (offer) => offer === best || (tab === first && badges.has(offer.id)),
      ),
      badges: tab === first ? badges : deltaBadgesOf(tab.offers, reference),
      isDated: !tab.offers.every((offer) => isOnSearchedDates(offer, tab.search)),
    };
  });
  return { tabs, defaultTabId: first.id };
}
