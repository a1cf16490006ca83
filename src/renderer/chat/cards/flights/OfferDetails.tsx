import type { FlightSearch } from '../../../../card-formats/flights/flightSearch.ts';
import type { FlightOffer } from '../../../../card-formats/flights/offer.ts';
import { CardSection } from '../kit/CardFrame.tsx';
import { FareFacts } from './fareTerms.tsx';
import { FlightJourneyTimeline } from './FlightJourneyTimeline.tsx';
import { OfferPrice } from './OfferPrice.tsx';

/** What opens under an offer's row. */
export function OfferDetails({ offer, search }: { offer: FlightOffer; search: FlightSearch }) {
  const { journeys } = offer;
  const isCabinShown = journeys.some(({ segments }) => segments.some(({ cabin }) => cabin !== search.cabin));
  return (
    <>
      <CardSection>
        {journeys.map((journey, index) => (
          <FlightJourneyTimeline key={`${index}:${journey.departLocal}`} {...{ journey, isCabinShown }} />
        ))}
      </CardSection>
      <CardSection className="tamb-flight-terms">
        <FareFacts offer={offer} />
        <OfferPrice offer={offer} search={search} />
      </CardSection>
    </>
  );
}
