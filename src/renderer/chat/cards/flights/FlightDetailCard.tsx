import type { FlightOffer } from '../../../../card-formats/flights/offer.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { durationText } from '../../../platform/messages/dateTexts.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { useNowMs } from '../../../platform/timing/useNowMs.ts';
import { useTravelCardActions } from '../actions/useTravelCardActions.ts';
import type { ResultCardProps } from '../cardKind.ts';
import { fareOptionsOf } from './flightFacts.ts';
import { CardLine, CardSection } from '../kit/CardFrame.tsx';
import { CardRow, CardRows } from '../kit/CardRows.tsx';
import { priceText } from '../travel/resultTexts.ts';
import { BookButton } from './booking/BookButton.tsx';
import { RepricedActions } from './booking/RepricedActions.tsx';
import { FareOptionRow, FareSummary } from './fareTerms.tsx';
import { FlightAirlineMark } from './FlightAirlineMark.tsx';
import { FlightBookingRoutes } from './FlightBookingRoutes.tsx';
import './flights.css';
import { FlightSummaryCard } from './FlightSummaryCard.tsx';
import { text } from './messages.ts';
import { bookingRoutesOf } from './offers.ts';
import { perPersonText } from './offerTexts.ts';
import { flightRepriceStateOf, hasPriceExpired, type RepriceState } from './priceState.ts';
import { tripText } from './tripTexts.ts';
import { useFlightChoice } from './useFlightChoice.ts';

export default function FlightDetailCard({ card, at, isSuperseded }: ResultCardProps<'flight_detail'>) {
  const texts = useTexts();
  const { say } = texts;
  const nowMs = useNowMs();
  const { ask, book } = useTravelCardActions(at.entryId);
  const [choice, choose] = useFlightChoice(at);
  const { search, cheaperOption: cheaper } = card;

  const fares = fareOptionsOf(card);
  const picked = fares.find(({ id }) => id === choice.offerId) ?? card.offer;
  const routes = bookingRoutesOf(picked);
  const offer = routes.find(({ id }) => id === choice.routeId) ?? picked;
  // The previous total and the seller's address are those of the card's own offer, not of another fare.
  const isOwn = offer.id === card.offer.id;
  const state = flightRepriceStateOf(isOwn ? card : { ...card, offer, previousTotal: undefined }, nowMs);
  const cardState = flightRepriceStateOf(card, nowMs).kind;
  const canPick = book !== null && !isSuperseded && cardState !== 'expired';

  return (
    <FlightSummaryCard journeys={offer.journeys} search={search}>
      {fares.length > 0 ? (
        <CardRows label={say(text.fares)}>
          {fares.map((option) => (
            <FareOptionRow
              key={option.id}
              option={option}
              isSelected={option === picked}
              onPick={canPick ? ({ id }) => choose({ offerId: id }) : null}
            />
          ))}
        </CardRows>
      ) : (
        <CardSection>
          <FareSummary offer={offer} />
        </CardSection>
      )}
      <FlightBookingRoutes
        routes={routes}
        selectedId={offer.id}
        canBotBook={book?.kind === 'agent'}
        onPick={(routeId) => choose({ ...choice, routeId })}
      />
      <CardSection className="tamb-flight-total" data-price-state={isSuperseded ? 'superseded' : state.kind}>
        <div className="tamb-card__text">
          <KitText weight="semibold">{say(text.total)}</KitText>
          <CardLine>{isSuperseded ? say(text.superseded) : priceStateText(state, offer, texts)}</CardLine>
        </div>
        <div className="tamb-card__value">
          <KitText weight="semibold" numeric truncate>
            {priceText(offer.price.total, texts.locale)}
          </KitText>
          <CardLine>{perPersonText(offer, search, texts)}</CardLine>
        </div>
      </CardSection>
      {cheaper &&
        cardState === 'changed' &&
        !isSuperseded &&
        !hasPriceExpired(cheaper, card.checkedAtMs, nowMs) && (
          <CardRows>
            <CardRow
              leading={<FlightAirlineMark journeys={cheaper.journeys} />}
              title={say(text.cheaperFlight, { price: priceText(cheaper.price.total, texts.locale) })}
              lines={[tripText(cheaper, search.searchedAirports, texts)]}
              trailing={book && <BookButton {...{ at, search, book }} offer={cheaper} variant="secondary" />}
            />
          </CardRows>
        )}
      {!isSuperseded && (
        <RepricedActions
          {...{ at, offer, search, state, book }}
          handoffUrl={isOwn ? card.handoff?.url : undefined}
          onAsk={ask}
        />
      )}
    </FlightSummaryCard>
  );
}

const STATE_TEXTS = {
  expired: text.priceExpired,
  failed: text.priceFailed,
  at_checkout: text.priceAtCheckout,
  confirmed: text.priceConfirmed,
};

function priceStateText(state: RepriceState, { price }: FlightOffer, texts: Texts): string {
  const { say } = texts;
  const goodFor = (minutes: number) => say(text.priceGoodFor, { duration: durationText(minutes, texts) });
  if (state.kind === 'good_for') return goodFor(state.minutes);
  if (state.kind !== 'changed') return say(STATE_TEXTS[state.kind]);
  const form = price.total.minor < state.previous.minor ? text.priceFell : text.priceRose;
  const change = say(form, { previous: priceText(state.previous, texts.locale) });
  return state.minutes === null ? change : `${change} · ${goodFor(state.minutes)}`;
}
