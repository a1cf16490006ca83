import { sumOf } from '../../../../../foundation/sumOf.ts';
import type { FlightDetailCard, FlightsCard } from '../../../../../card-formats/flights/flights.ts';
import type { FlightTravelersCard } from '../../../../../card-formats/flights/flightTravelers.ts';
import { texts } from '../../../../platform/messages/activeCatalog.ts';
import type { CardLayout } from '../../../cards/cardKind.ts';
import { fareOptionsOf, unsearchedAirportsOf } from '../../../cards/flights/flightFacts.ts';
import { asksForNames, travelerSectionsOf } from '../../../cards/flights/travelers/travelerSections.ts';
import { fareRulesNote } from '../../../cards/flights/fareTexts.ts';
import { flightOfferTabsOf } from '../../../cards/flights/offerTabs.ts';
import { arePricesStale, flightRepriceStateOf } from '../../../cards/flights/priceState.ts';
import { FLIGHT_PAGE_SIZE } from '../../../cards/pageSizes.ts';
import { countLinesByColumns } from '../../../rows/estimates/columns.ts';
import {
  cardFrameHeight,
  cardMeasures,
  cardRowHeight,
  cardSectionHeight,
  charactersPerLine,
} from './measures.ts';

const { headerPx, headerWithSubtitlePx, linePx, smallLinePx, footerPx, followUpPx } = cardMeasures;

// Sizes as in `cards/flights/flights.css` and `travelers/travelers.css`.
const TABS_PX = 40;
const NEXT_JOURNEY_PX = 42;
const LARGE_MARK_PX = 36;
const ROUTES_HEADING_PX = 28;
const FIELD_ROW_PX = 54;
const GENDERS_ALONE_PX = 540;
const FOLLOW_UP_LINE_PX = 36;
const FOLLOW_UP_BUTTON_PX = 130;

const rowsOf = (count: number, px: number) => Array.from({ length: count }, () => px);

export function flightsCardHeight(
  card: FlightsCard,
  { mode, isSuperseded, nowMs, widthPx }: CardLayout,
): number {
  const { tabs, defaultTabId } = flightOfferTabsOf(card);
  const offers = tabs.find(({ id }) => id === defaultTabId)?.offers ?? [];
  const rowPx = cardRowHeight(1) + (card.search.journeys.length - 1) * NEXT_JOURNEY_PX;
  const isStale = arePricesStale(card, nowMs);
  const framePx = cardFrameHeight(
    headerPx + (tabs.length > 1 ? TABS_PX : 0),
    ...rowsOf(Math.min(offers.length, FLIGHT_PAGE_SIZE), rowPx),
    card.offers.length === 1 && mode !== 'inert' && !isSuperseded && !isStale ? footerPx : 0,
  );
  const { skipped, unmatched } = unsearchedAirportsOf(card);
  const asks =
    [isStale, skipped.length, unmatched.length].filter(Boolean).length + (card.followUps?.length ?? 0);
  const buttons = (offers.length > FLIGHT_PAGE_SIZE ? 1 : 0) + (mode === 'ask' && !isSuperseded ? asks : 0);
  const lines = Math.ceil((buttons * FOLLOW_UP_BUTTON_PX) / widthPx);
  return framePx + (lines && followUpPx + (lines - 1) * FOLLOW_UP_LINE_PX);
}

export function flightDetailHeight(
  card: FlightDetailCard,
  { mode, isSuperseded, nowMs, widthPx }: CardLayout,
): number {
  const { offer } = card;
  const state = flightRepriceStateOf(card, nowMs).kind;
  const isCurrent = mode !== 'inert' && !isSuperseded;
  const fares = fareOptionsOf(card).length;
  const noteLines = countLinesByColumns(fareRulesNote(offer, texts.get()), charactersPerLine(widthPx));
  return cardFrameHeight(
    headerPx,
    ...rowsOf(offer.journeys.length, cardRowHeight(1, LARGE_MARK_PX)),
    ...(fares > 0 ? rowsOf(fares, cardRowHeight(1)) : [cardSectionHeight(linePx + noteLines * smallLinePx)]),
    offer.alternate ? ROUTES_HEADING_PX + 2 * cardRowHeight(1) : 0,
    cardSectionHeight(linePx + smallLinePx),
    card.cheaperOption && state === 'changed' && !isSuperseded ? cardRowHeight(1) : 0,
    isCurrent && (mode === 'ask' || state !== 'expired') ? footerPx : 0,
  );
}

export function flightTravelersHeight(card: FlightTravelersCard, { widthPx }: CardLayout): number {
  const linesOf = (fields: readonly string[]) =>
    widthPx <= GENDERS_ALONE_PX && fields.includes('gender') ? fields.length : 1;
  return cardFrameHeight(
    asksForNames(card) ? headerWithSubtitlePx : headerPx,
    ...travelerSectionsOf(card).map(({ isPrefilled, rows }) =>
      cardSectionHeight(
        linePx + (isPrefilled ? smallLinePx : 0),
        ...rowsOf(sumOf(rows.map(linesOf)), FIELD_ROW_PX),
      ),
    ),
    card.contactConflict ? cardSectionHeight(smallLinePx, linePx) : 0,
    card.profileSaveOffered ? cardSectionHeight(linePx) : 0,
    footerPx,
  );
}
