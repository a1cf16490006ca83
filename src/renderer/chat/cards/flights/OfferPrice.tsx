import type { FlightSearch } from '../../../../card-formats/flights/flightSearch.ts';
import type { FlightOffer } from '../../../../card-formats/flights/offer.ts';
import { formatMoneyText } from '../../../../card-formats/money/moneyText.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { PriceBreakdown } from '../kit/PriceBreakdown.tsx';
import { text } from './messages.ts';
import { perPersonText } from './offerTexts.ts';

/** What an offer costs, with taxes and fees apart. */
export function OfferPrice({ offer, search }: { offer: FlightOffer; search: FlightSearch }) {
  const texts = useTexts();
  const { say, locale } = texts;
  const { price } = offer;
  const parts = [
    [text.baseFare, price.base],
    [text.taxes, price.taxes],
    [text.fees, price.fees],
  ] as const;
  const notes = [perPersonText(offer, search, texts), price.sellerMayAddFees && say(text.sellerMayAddFees)];
  return (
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
  );
}
