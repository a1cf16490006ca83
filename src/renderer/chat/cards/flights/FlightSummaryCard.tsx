import type { ReactNode } from 'react';
import type { FlightSearch } from '../../../../card-formats/flights/flightSearch.ts';
import type { FlightJourney } from '../../../../card-formats/flights/journey.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { CardFrame, CardHeader } from '../kit/CardFrame.tsx';
import { CardRow, CardRows } from '../kit/CardRows.tsx';
import { FlightTimes } from '../travel/FlightTimes.tsx';
import { FlightAirlineMark } from './FlightAirlineMark.tsx';
import { flightJourneyRow, timedFlightOf } from './journeys.ts';
import { routeTitleOf, stopsAndDurationText, tripMetaOf } from './tripTexts.ts';

export interface FlightSummaryCardProps {
  journeys: readonly FlightJourney[];
  search: FlightSearch;
  /** Without it, the parts stand in the frame of another card. */
  frame?: boolean;
  /** The details and actions, under the legs. */
  children?: ReactNode;
}

export function FlightSummaryCard({ journeys, search, frame = true, children }: FlightSummaryCardProps) {
  const texts = useTexts();
  const title = routeTitleOf(journeys, search.searchedAirports, texts);
  const parts = (
    <>
      <CardHeader
        title={title}
        meta={tripMetaOf(
          journeys.map(({ departLocal }) => departLocal),
          search,
          texts,
        )}
      />
      <CardRows>
        {journeys.map((journey, index) => (
          <FlightLegRow key={`${index}:${journey.departLocal}`} {...{ journey, index }} />
        ))}
      </CardRows>
      {children}
    </>
  );
  return frame ? <CardFrame label={title}>{parts}</CardFrame> : parts;
}

export interface FlightLegRowProps {
  journey: FlightJourney;
  /** Its place in the trip. */
  index: number;
  /** Stands in the place of the date. */
  price?: string;
  /** In place of the stops and the duration. */
  description?: ReactNode;
}

export function FlightLegRow({ journey, index, price, description }: FlightLegRowProps) {
  const texts = useTexts();
  const row = flightJourneyRow(journey, index, texts.locale);
  const flight = timedFlightOf(row.originCode, journey.departLocal, row.destinationCode, journey.arriveLocal);
  return (
    <CardRow
      leading={<FlightAirlineMark journeys={[journey]} size="lg" />}
      title={<FlightTimes flight={flight} showAirports />}
      lines={[description ?? `${stopsAndDurationText(row, texts)} · ${row.airlineName}`]}
      value={price ?? row.departDate}
      valueNote={price ? row.departDate : row.flightNumbers}
    />
  );
}
