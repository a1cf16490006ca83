import type {
  FlightTravelersCard,
  TRAVELER_FIELDS,
} from '../../../../../card-formats/flights/flightTravelers.ts';

export type TravelerField = (typeof TRAVELER_FIELDS)[number];

const FIELD_ROWS: readonly (readonly TravelerField[])[] = [
  ['givenName', 'familyName'],
  ['bornOn', 'gender'],
  ['email', 'phone'],
];

export interface TravelerSection {
  traveler: number;
  name: string;
  isPrefilled: boolean;
  /** The missing fields, as they stand side by side. */
  rows: TravelerField[][];
}

export const travelerSectionsOf = ({
  names,
  missing,
  prefilled = [],
}: FlightTravelersCard): TravelerSection[] =>
  names.flatMap((name, traveler) => {
    const fields = missing.find((entry) => entry.traveler === traveler)?.fields ?? [];
    const rows = FIELD_ROWS.map((row) => row.filter((field) => fields.includes(field))).filter(
      (row) => row.length > 0,
    );
    const isPrefilled = prefilled.some((entry) => entry.traveler === traveler);
    return rows.length > 0 || isPrefilled ? [{ traveler, name, isPrefilled, rows }] : [];
  });

export const asksForNames = ({ missing }: FlightTravelersCard): boolean =>
  missing.some(({ fields }) => fields.includes('givenName') || fields.includes('familyName'));
