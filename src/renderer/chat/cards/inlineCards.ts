import type { CardList } from '../../../card-formats/cardList.ts';
import { placesCardMode, placesCardShowsPhotos } from '../../../card-formats/places/places.ts';
import type { ResultCard } from '../../../card-formats/resultCard.ts';
import type { SocialView } from '../../../card-formats/zell/zell.ts';
import { unreachable } from '../../../foundation/errors/unreachable.ts';
import { isWholeNumberIn } from '../../../foundation/validate/bounded.ts';

export type CardSegment =
  | { kind: 'text'; text: string }
  /** The index addresses the card within its entry, in stores and in answers. */
  | { kind: 'card'; card: ResultCard; cardIndex: number };

/** Whether the card is drawn inside its message. Shipments and purchases have stacks of their own. */
function isInlineCard(card: ResultCard): boolean {
  if (card.kind !== 'places') return card.kind !== 'shipment' && card.kind !== 'purchase';
  return placesCardMode(card) === 'list' ? card.places.length > 0 : placesCardShowsPhotos(card);
}

/** The lead text and the cards that replace the rest; nothing when the message stays plain prose. */
export function cardSegmentsOf(message: {
  content: string;
  cards?: CardList;
}): { segments: CardSegment[] } | undefined {
  const { content, cards } = message;
  if (!cards?.items.length || !isWholeNumberIn(cards.start, 0)) return undefined;
  if (!content.startsWith('- ', cards.start) || !cards.items.every(({ card }) => isInlineCard(card)))
    return undefined;
  const text = leadOf(content, cards);
  const segments = cards.items.map(({ card }, cardIndex): CardSegment => ({ kind: 'card', card, cardIndex }));
  return { segments: text === '' ? segments : [{ kind: 'text', text }, ...segments] };
}

/** The text before the list; empty when that is blank. */
export function leadOf(content: string, { start }: CardList): string {
  const lead = content.slice(0, start);
  return lead.trim() === '' ? '' : trimLineBreaks(lead);
}

/** The lookbehind keeps a long run of breaks in the middle from being scanned once for each of them. */
const trimLineBreaks = (text: string) => text.replace(/^[\r\n]+|(?<![\r\n])[\r\n]+$/g, '');

const idsOf = (list: readonly { id: string }[]) => list.map(({ id }) => id).join('+');

/** Tells a card from a changed one in the same place. */
export function cardIdentityKey(card: ResultCard): string {
  switch (card.kind) {
    case 'places':
      return card.places.map(({ id, photos }) => `${id}/${photos.length}`).join('|');
    case 'shopping':
      return `${card.sentAtMs}/${card.products.length}/${card.followUps?.length ?? 0}`;
    case 'shipment':
      return `${card.sentAtMs}/${card.stage}/${card.items.length}`;
    case 'purchase':
      return `${card.chargedAtMs}/${card.outcome}`;
    case 'weather':
      return `${card.weather.asOfMs}/${card.weather.locationLabel}/${card.weather.dateDay ?? ''}`;
    case 'flights':
      return `${card.search.searchedAtMs}/${idsOf(card.offers)}`;
    case 'flight_detail':
      return `${card.checkedAtMs}/${card.offer.id}/${card.reprice}`;
    case 'flight_travelers':
      return `${card.sentAtMs}/${card.offerId}`;
    case 'hotels':
      return `${card.search.searchedAtMs}/${idsOf(card.hotels)}`;
    case 'hotel_detail':
      return `${card.checkedAtMs}/${card.hotel.id}`;
    case 'car_rentals':
      return `${card.search.searchedAtMs}/${idsOf(card.rentals)}`;
    case 'car_rental_detail':
      return `${card.checkedAtMs}/${card.rental.id}`;
    case 'car_rental_locations':
      return `${card.search.searchedAtMs}/${idsOf(card.locations)}`;
    case 'car_rental_location':
      return `${card.checkedAtMs}/${card.location.id}`;
    case 'dining':
      return card.restaurants
        .map(({ id, outcome, slots }) => `${id}/${outcome?.kind ?? slots.length}`)
        .join('|');
    case 'zell':
      return zellViewKey(card.zell);
    default:
      return unreachable(card);
  }
}

function zellViewKey(view: SocialView): string {
  switch (view.view) {
    case 'profile':
      return `profile/${view.user.username}/${view.user.following === true}`;
    case 'post':
      return `post/${view.post.id}`;
    case 'who_to_follow':
      return `who_to_follow/${view.users.map(({ username }) => username).join('+')}`;
    case 'draft':
      return `draft/${view.draft.type}/${view.state}/${view.sentPostId ?? ''}`;
    default:
      return unreachable(view);
  }
}
