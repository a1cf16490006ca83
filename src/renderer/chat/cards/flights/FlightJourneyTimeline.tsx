import { Fragment, type ReactNode } from 'react';
import type { FlightJourney, FlightSegment } from '../../../../card-formats/flights/journey.ts';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { durationText } from '../../../platform/messages/dateTexts.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { CardLine } from '../kit/CardFrame.tsx';
import { DayOffset } from './FlightOptionRow.tsx';
import { airportTimeText, airportDayText, daysBetween, placeNameOf } from './journeys.ts';
import { text } from './messages.ts';

type RailLine = 'none' | 'flight' | 'layover';

export function FlightJourneyTimeline({
  journey,
  isCabinShown,
}: {
  journey: FlightJourney;
  isCabinShown: boolean;
}) {
  const texts = useTexts();
  const { layovers, departLocal } = journey;
  return (
    <div className="tamb-flight-timeline" data-flight-timeline>
      <KitText as="h4" level="label" weight="medium" color="secondary">
        {airportDayText(departLocal, texts.locale)}
      </KitText>
      {journey.segments.map((segment, index) => {
        const layover = layovers[index - 1];
        return (
          <Fragment key={`${index}/${segment.marketing.iata}${segment.flightNumber}`}>
            {layover && (
              <Step rail={<TimelineRail above="layover" />}>
                <KitText level="label" color="secondary" truncate>
                  {texts.say(text.layover, {
                    duration: durationText(layover.durationMin, texts),
                    place: placeNameOf(layover.airport),
                  })}
                </KitText>
              </Step>
            )}
            <SegmentStep
              {...{ segment, isCabinShown }}
              startLocal={departLocal}
              before={layover ? 'layover' : 'none'}
              after={layovers[index] ? 'layover' : 'none'}
            />
          </Fragment>
        );
      })}
    </div>
  );
}

interface SegmentStepProps {
  segment: FlightSegment;
  isCabinShown: boolean;
  /** When the journey begins, from which later days are counted. */
  startLocal: string;
  before: RailLine;
  after: RailLine;
}

function SegmentStep({ segment, isCabinShown, startLocal, before, after }: SegmentStepProps) {
  const texts = useTexts();
  const { say, locale } = texts;
  const { marketing, operating } = segment;
  const stop = (
    local: string,
    airport: FlightSegment['origin'],
    terminal: string | undefined,
    rail: ReactNode,
  ) => (
    <Step
      rail={rail}
      time={
        <>
          {airportTimeText(local, locale)}
          <DayOffset days={daysBetween(startLocal, local)} />
        </>
      }
    >
      <KitText truncate>
        {[airport.iata, airport.name ?? airport.city, terminal && say(text.terminal, { terminal })]
          .filter(Boolean)
          .join(' · ')}
      </KitText>
    </Step>
  );
  const facts = [
    durationText(segment.durationMin, texts),
    `${marketing.name} ${marketing.iata} ${segment.flightNumber}`,
    operating && operating.iata !== marketing.iata && say(text.operatedBy, { airline: operating.name }),
    isCabinShown && say(text[segment.cabin]),
    segment.overnight && say(text.overnight),
    segment.lieFlat && say(text.lieFlat),
    segment.aircraft,
  ];
  return (
    <>
      {stop(
        segment.departLocal,
        segment.origin,
        segment.originTerminal,
        <TimelineRail above={before} below="flight" hasDot />,
      )}
      <Step rail={<TimelineRail above="flight" />}>
        <CardLine>{facts.filter(Boolean).join(' · ')}</CardLine>
      </Step>
      {stop(
        segment.arriveLocal,
        segment.destination,
        segment.destinationTerminal,
        <TimelineRail above="flight" below={after} hasDot isFilled={after === 'none'} />,
      )}
    </>
  );
}

const Step = ({ time, rail, children }: { time?: ReactNode; rail: ReactNode; children: ReactNode }) => (
  <div className="tamb-flight-timeline__step">
    <KitText weight="medium" numeric>
      {time}
    </KitText>
    {rail}
    {children}
  </div>
);

interface TimelineRailProps {
  above: RailLine;
  below?: RailLine;
  hasDot?: boolean;
  isFilled?: boolean;
}

const TimelineRail = ({ above, below, hasDot, isFilled }: TimelineRailProps) => (
  <span className="tamb-flight-rail" aria-hidden>
    <span data-line={above} />
    {hasDot && <span className="tamb-flight-rail__dot" data-filled={isFilled || undefined} />}
    {hasDot && <span data-line={below} />}
  </span>
);
