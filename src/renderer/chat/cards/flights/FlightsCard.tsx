import { useMemo } from 'react';
import type { FlightOffer } from '../../../../card-formats/flights/offer.ts';
import { scrollByWheel } from '../../../platform/behaviours/horizontalScroll.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { useNowMs } from '../../../platform/timing/useNowMs.ts';
import { SegmentedControl } from '../../../platform/ui-kit/choices/SegmentedControl.tsx';
import { useTravelCardActions } from '../actions/useTravelCardActions.ts';
import type { ResultCardProps } from '../cardKind.ts';
import { CardFooter, CardFrame, CardHeader, CardLine } from '../kit/CardFrame.tsx';
import { CardRows } from '../kit/CardRows.tsx';
import { FLIGHT_PAGE_SIZE } from '../pageSizes.ts';
import { useTileFocusKeeper } from '../travel/tileFocus.ts';
import { BookButton } from './booking/BookButton.tsx';
import { FlightBookingRoutes } from './FlightBookingRoutes.tsx';
import { FlightListActions } from './FlightListActions.tsx';
import { FlightOptionRow } from './FlightOptionRow.tsx';
import './flights.css';
import { flightJourneyDifferences } from './journeys.ts';
import { text } from './messages.ts';
import { OfferDetails } from './OfferDetails.tsx';
import { bookingRoutesOf } from './offers.ts';
import { flightOfferTabsOf } from './offerTabs.ts';
import { offerTabLabel } from './offerTexts.ts';
import { arePricesStale, hasPriceExpired } from './priceState.ts';
import { routeTitleOf, tripMetaOf } from './tripTexts.ts';
import { useFlightChoice } from './useFlightChoice.ts';

export default function FlightsCard({ card, at, isSuperseded }: ResultCardProps<'flights'>) {
  const texts = useTexts();
  const { say } = texts;
  const nowMs = useNowMs();
  const { ask, book } = useTravelCardActions(at.entryId);
  const [choice, choose] = useFlightChoice(at);
  const focus = useTileFocusKeeper();
  const { tabs, defaultTabId } = useMemo(() => flightOfferTabsOf(card), [card]);
  // The Bot may have replaced the card, and with it the groups that the choice was made from.
  const tab = tabs.find(({ id }) => id === choice.tabId) ?? tabs.find(({ id }) => id === defaultTabId);
  if (!tab) return null;

  const { search } = tab;
  const { shownCount = FLIGHT_PAGE_SIZE } = choice;
  const shown = tab.offers.slice(0, shownCount);
  const firstHidden = tab.offers[shownCount];
  const differences = shown.map((offer) => flightJourneyDifferences(offer, search, !tab.isDated));
  const columns = {
    date: differences.flat().some(({ date }) => date),
    airport: differences.flat().some(({ origin, destination }) => origin || destination),
  };
  const isSingle = card.offers.length === 1;
  const title = routeTitleOf(tab.best?.journeys ?? [], search.searchedAirports, texts);

  function detailsOf(listed: FlightOffer, isOpen: boolean) {
    const routes = bookingRoutesOf(listed);
    const offer = routes.find(({ id }) => id === choice.routeId) ?? listed;
    const isOnSale = !isSuperseded && !hasPriceExpired(offer, card.search.searchedAtMs, nowMs);
    return (
      <>
        {isOpen && <OfferDetails {...{ offer, search }} />}
        {isOpen && (
          <FlightBookingRoutes
            routes={routes}
            selectedId={offer.id}
            canBotBook={book?.kind === 'agent'}
            onPick={(routeId) => choose({ ...choice, routeId })}
          />
        )}
        {(isOpen || isSingle) && isOnSale && book && (
          <CardFooter>
            <BookButton {...{ at, offer, search, book }} />
          </CardFooter>
        )}
        {isOpen && !isOnSale && (
          <CardFooter>
            <CardLine>{say(isSuperseded ? text.superseded : text.priceExpired)}</CardLine>
          </CardFooter>
        )}
      </>
    );
  }

  function showMore(firstNew: FlightOffer) {
    focus.focusAfterCommit(firstNew.id);
    choose({ ...choice, shownCount: shownCount + FLIGHT_PAGE_SIZE });
  }

  return (
    <>
      <CardFrame label={title}>
        <div>
          <CardHeader
            title={title}
            meta={tripMetaOf(
              search.journeys.map(({ date }) => date),
              search,
              texts,
            )}
          />
          {tabs.length > 1 && (
            <div ref={scrollByWheel} className="tamb-flight-tabs">
              <SegmentedControl
                aria-label={say(text.tabs)}
                value={tab.id}
                onValueChange={(tabId) => choose({ tabId })}
              >
                {tabs.map((each) => (
                  <SegmentedControl.Item key={each.id} value={each.id}>
                    {offerTabLabel(each, card.search, tabs, texts)}
                  </SegmentedControl.Item>
                ))}
              </SegmentedControl>
            </div>
          )}
        </div>
        <CardRows>
          {shown.map((offer, index) => {
            const isOpen = offer.id === choice.offerId;
            return (
              <li key={offer.id} className="tamb-flight-offer">
                <FlightOptionRow
                  {...{ offer, columns }}
                  badge={tab.badges.get(offer.id)}
                  differences={differences[index] ?? []}
                  layout={isSingle ? 'single' : 'list'}
                  isSelected={isOpen}
                  rowRef={focus.tileRef(offer.id)}
                  onSelect={() => choose({ ...choice, offerId: isOpen ? undefined : offer.id })}
                />
                {detailsOf(offer, isOpen)}
              </li>
            );
          })}
        </CardRows>
      </CardFrame>
      <FlightListActions
        card={card}
        isStale={arePricesStale(card, nowMs)}
        onAsk={isSuperseded ? null : ask}
        onShowMore={firstHidden ? () => showMore(firstHidden) : null}
      />
    </>
  );
}
