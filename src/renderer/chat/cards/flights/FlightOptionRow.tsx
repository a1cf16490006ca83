import type { ReactNode, Ref } from 'react';
import type { FlightOffer } from '../../../../card-formats/flights/offer.ts';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { CardLine } from '../kit/CardFrame.tsx';
import { priceText } from '../travel/resultTexts.ts';
import { FlightAirlineMark } from './FlightAirlineMark.tsx';
import { flightJourneyRow, type JourneyDifferences, type JourneyRow } from './journeys.ts';
import { text } from './messages.ts';
import type { OfferBadge } from './offerRanks.ts';
import { flightOfferAccessibleName, offerBadgeLabel } from './offerTexts.ts';
import { stopsAndDurationText } from './tripTexts.ts';

const FEW_SEATS = 4;

/**
 * The notes that at least one row of the list needs. All rows then show their airports, so that they can be compared.
 */
export type NoteColumns = Record<'date' | 'airport', boolean>;

export interface FlightOptionRowProps {
  offer: FlightOffer;
  badge: OfferBadge | undefined;
  differences: readonly JourneyDifferences[];
  columns: NoteColumns;
  layout: 'single' | 'list';
  isSelected: boolean;
  rowRef: Ref<HTMLButtonElement>;
  onSelect(): void;
}

export function FlightOptionRow(props: FlightOptionRowProps) {
  const { offer, badge, differences, columns, layout, isSelected, rowRef, onSelect } = props;
  const texts = useTexts();
  return (
    <div className="tamb-card__row" data-selected={isSelected || undefined}>
      <button
        ref={rowRef}
        type="button"
        className="tamb-card__row-face"
        aria-label={flightOfferAccessibleName(offer, columns.date, texts)}
        aria-expanded={isSelected}
        onClick={onSelect}
      >
        {layout === 'list' && <FlightAirlineMark journeys={offer.journeys} isSelected={isSelected} />}
        <span className="tamb-card__text tamb-flight-legs">
          {offer.journeys.map((journey, index) => {
            const row = flightJourneyRow(journey, index, texts.locale);
            return (
              <OptionLeg key={row.key} {...{ row, columns }} differs={differences[index]}>
                {index === 0 && <FlightHighlight offer={offer} />}
              </OptionLeg>
            );
          })}
        </span>
        <span className="tamb-card__value" data-badge={badge?.kind}>
          <KitText weight="medium" numeric truncate>
            {priceText(offer.price.total, texts.locale)}
          </KitText>
          {badge && <CardLine>{offerBadgeLabel(badge, texts)}</CardLine>}
        </span>
      </button>
    </div>
  );
}

interface OptionLegProps {
  row: JourneyRow;
  columns: NoteColumns;
  differs: JourneyDifferences | undefined;
  children: ReactNode;
}

function OptionLeg({ row, columns, differs, children }: OptionLegProps) {
  const texts = useTexts();
  return (
    <span className="tamb-card__text">
      <span className="tamb-flight-leg">
        <KitText weight="medium" numeric>
          <bdi>{row.departClock}</bdi> – <bdi>{row.arriveClock}</bdi>
          <DayOffset days={row.dayOffset} />
        </KitText>
        {differs?.date && (
          <KitText level="label" color="secondary" truncate data-flight-leg-date="">
            {row.departDate}
          </KitText>
        )}
        {columns.airport && (
          <KitText
            level="label"
            color="tertiary"
            dir="ltr"
            truncate
            data-flight-leg-airport={differs?.origin || differs?.destination ? '' : undefined}
          >
            {row.originCode}–{row.destinationCode}
          </KitText>
        )}
        {children}
      </span>
      <CardLine>{`${stopsAndDurationText(row, texts)} · ${row.airlineName}`}</CardLine>
    </span>
  );
}

/** "+1" for the next day; across the date line it can be "-1". */
export function DayOffset({ days }: { days: number }) {
  const { locale } = useTexts();
  return (
    days !== 0 && (
      <bdi className="tamb-flight-day-offset">{days.toLocaleString(locale, { signDisplay: 'always' })}</bdi>
    )
  );
}

function FlightHighlight({ offer: { seatsLeft: seats, fare } }: { offer: FlightOffer }) {
  const { say } = useTexts();
  const isScarce = seats !== undefined && seats > 0 && seats <= FEW_SEATS;
  if (!isScarce && fare.flexibility.refund !== 'free') return null;
  const words = isScarce ? say(text.seatsLeft, { seats }) : say(text.refund, { term: 'free' });
  return (
    <KitText
      level="label"
      color={isScarce ? 'secondary' : 'green'}
      truncate
      title={words}
      data-flight-highlight={isScarce ? 'neutral' : 'positive'}
    >
      {words}
    </KitText>
  );
}
