import type { FlightOffer } from '../../../../card-formats/flights/offer.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { text } from './messages.ts';

export type Fare = FlightOffer['fare'];

export const bagAllowanceOf = ({ bags }: Fare) =>
  bags.find(({ passengerType }) => passengerType === 'adult') ?? bags[0];

export const statesFlexibility = ({ flexibility: { refund, change } }: Fare): boolean =>
  refund !== 'unknown' || change !== 'unknown';

export const fareNameOf = (fare: Fare, { say }: Texts): string => fare.name ?? say(text[fare.cabin]);

export function flightBagsText(fare: Fare, { say }: Texts): string {
  const { carryOn = 'unknown', checked = 'unknown' } = bagAllowanceOf(fare) ?? {};
  if (carryOn === 'unknown' && checked === 'unknown') return say(text.bagsUnknown);
  if (carryOn === 0 && checked === 0) return say(text.personalItemOnly);
  return say(text.bagAllowance, {
    cabin: carryOn === 'unknown' ? say(text.carryOnUnknown) : say(text.carryOn, { count: carryOn }),
    hold: checked === 'unknown' ? say(text.checkedUnknown) : say(text.checked, { count: checked }),
  });
}

export function fareRuleLines(fare: Fare, setBy: string | undefined, texts: Texts): string[] {
  const { say } = texts;
  const { refund, change } = fare.flexibility;
  const bags = flightBagsText(fare, texts);
  if (statesFlexibility(fare))
    return [say(text.refund, { term: refund }), say(text.change, { term: change }), bags];
  const caution = setBy ? say(text.rulesSetBy, { setBy }) : say(text.rulesSetBySeller);
  const knowsBags = fare.bags.some(({ carryOn, checked }) => carryOn !== 'unknown' || checked !== 'unknown');
  return knowsBags ? [caution, bags] : [caution];
}

export const fareRulesNote = ({ fare, journeys }: FlightOffer, texts: Texts): string =>
  fareRuleLines(fare, journeys[0]?.segments[0]?.marketing.name, texts).join(' · ');
