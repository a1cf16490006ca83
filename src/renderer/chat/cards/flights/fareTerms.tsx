import type { ReactNode } from 'react';
import type { FlightOffer } from '../../../../card-formats/flights/offer.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { priceText } from '../travel/resultTexts.ts';
import { ChoiceRow } from './ChoiceRow.tsx';
import {
  bagAllowanceOf,
  type Fare,
  fareNameOf,
  fareRulesNote,
  flightBagsText,
  statesFlexibility,
} from './fareTexts.ts';
import { text } from './messages.ts';

const TONE_ICONS = {
  good: 'check',
  neutral: 'minus',
  restrictive: 'close',
  unknown: 'question-circle',
} as const;
type Tone = keyof typeof TONE_ICONS;

const TERM_TONES = { free: 'good', fee: 'neutral', not_allowed: 'restrictive', unknown: 'unknown' } as const;

function bagsToneOf(fare: Fare): Tone {
  const { carryOn = 'unknown', checked = 'unknown' } = bagAllowanceOf(fare) ?? {};
  if (checked === 'unknown') return carryOn === 'unknown' ? 'unknown' : 'neutral';
  if (checked > 0) return 'good';
  return carryOn === 0 ? 'restrictive' : 'neutral';
}

function fareFactsOf(fare: Fare, texts: Texts) {
  const { say } = texts;
  const { refund, change } = fare.flexibility;
  return [
    { label: say(text.refunds), value: say(text.refund, { term: refund }), tone: TERM_TONES[refund] },
    { label: say(text.changes), value: say(text.change, { term: change }), tone: TERM_TONES[change] },
    { label: say(text.bags), value: flightBagsText(fare, texts), tone: bagsToneOf(fare) },
  ];
}

const FareFactValue = ({ tone, children }: { tone: Tone; children: ReactNode }) => (
  <span className="tamb-fare-fact" data-tone={tone}>
    <Icon name={TONE_ICONS[tone]} size="xs" aria-hidden />
    {children}
  </span>
);

export function FareFacts({ offer }: { offer: FlightOffer }) {
  const texts = useTexts();
  if (!statesFlexibility(offer.fare)) return <FareSummary offer={offer} />;
  return (
    <div className="tamb-fare-facts">
      <KitText weight="medium" truncate>
        {fareNameOf(offer.fare, texts)}
      </KitText>
      <dl>
        {fareFactsOf(offer.fare, texts).map(({ label, value, tone }) => (
          <div key={label}>
            <KitText as="dt" color="tertiary">
              {label}
            </KitText>
            <dd>
              <FareFactValue tone={tone}>{value}</FareFactValue>
            </dd>
          </div>
        ))}
      </dl>
    </div>
  );
}

export function FareSummary({ offer }: { offer: FlightOffer }) {
  const texts = useTexts();
  return (
    <div className="tamb-card__text">
      <KitText weight="medium" truncate>
        {fareNameOf(offer.fare, texts)}
      </KitText>
      <KitText level="label" color="tertiary">
        {fareRulesNote(offer, texts)}
      </KitText>
    </div>
  );
}

export interface FareOptionRowProps {
  option: FlightOffer;
  isSelected: boolean;
  /** Null once the choice is closed. */
  onPick: ((option: FlightOffer) => void) | null;
}

export function FareOptionRow({ option, isSelected, onPick }: FareOptionRowProps) {
  const texts = useTexts();
  const note = fareRulesNote(option, texts);
  return (
    <ChoiceRow
      label={fareNameOf(option.fare, texts)}
      value={priceText(option.price.total, texts.locale)}
      isSelected={isSelected}
      onPick={onPick && (() => onPick(option))}
      description={
        <span className="tamb-fare-line" title={note}>
          {statesFlexibility(option.fare)
            ? fareFactsOf(option.fare, texts).map(({ label, value, tone }) => (
                <FareFactValue key={label} tone={tone}>
                  {value}
                </FareFactValue>
              ))
            : note}
        </span>
      }
    />
  );
}
