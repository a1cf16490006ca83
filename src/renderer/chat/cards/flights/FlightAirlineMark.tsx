import type { FlightJourney } from '../../../../card-formats/flights/journey.ts';
import { AirlineMark, type AirlineMarkProps } from '../travel/AirlineMark.tsx';
import { airlineLogoOf } from './booking/airlineSites.ts';
import { firstCarrierOf } from './journeys.ts';

export function FlightAirlineMark({
  journeys,
  ...look
}: { journeys: readonly FlightJourney[] } & Omit<AirlineMarkProps, 'airline'>) {
  const code = firstCarrierOf(journeys)?.iata ?? '';
  return (
    <span className="tamb-flight-mark" data-flight-airline-mark>
      <AirlineMark airline={{ code, logoUrl: airlineLogoOf(code) }} {...look} />
    </span>
  );
}
