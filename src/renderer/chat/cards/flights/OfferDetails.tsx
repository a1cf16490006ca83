import type { FlightSearch } from '../../../../card-formats/flights/flightSearch.ts';
import type { FlightOffer } from '../../../../card-formats/flights/offer.ts';
import { formatMoneyText } from '../../../../card-formats/money/moneyText.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { CardSection } from '../kit/CardFrame.tsx';
import { PriceBreakdown } from '../kit/PriceBreakdown.tsx';
import { FareFacts } from './fares.tsx';
import { FlightJourneyTimeline } from './FlightJourneyTimeline.tsx';
import { text } from './messages.ts';
import { perPersonText } from './offerTexts.ts';

/** What opens under an offer's row. */
export function OfferDetails({ offer, search }: { offer: FlightOffer; search: FlightSearch }) {
  const texts = useTexts();
  const { say, locale } = texts;
  const { journeys, price } = offer;
  const isCabinShown = journeys.some(({ segments }) => segments.some(({ cabin }) => cabin !== search.cabin));
  const parts = [
    [text.baseFare, price.base],
    [text.taxes, price.taxes],
    [text.fees, price.fees],
  ] as const;
  const notes = [perPersonText(offer, search, texts), price.sellerMayAddFees && say(text.sellerMayAddFees)];
  return (
    <>
      <CardSection>
        {journeys.map((journey, index) => (
          <FlightJourneyTimeline key={`${index}:${journey.departLocal}`} {...{ journey, isCabinShown }} />
        ))}
      </CardSection>
      <CardSection className="tamb-flight-terms">
        <FareFacts offer={offer} />
        <PriceBreakdown
          showRows
          breakdown={{
            rows: parts.flatMap(([label, money]) =>
              money ? [{ label: say(label), amount: formatMoneyText(money, locale) }] : [],
            ),
            total: { label: say(text.total), amount: formatMoneyText(price.total, locale) },
            note: notes.filter(Boolean).join(' · '),
          }}
        />
      </CardSection>
    </>
  );
}
