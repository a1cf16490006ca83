import { isUnknownRecord } from '../../foundation/validate/records.ts';

/** The longest text that an address is looked up by. */
export const TAMB_ADDRESS_LOOKUP_QUERY_MAX_LENGTH = 200;

const PARTS = ['street', 'city', 'state', 'postalCode', 'country', 'countryCode', 'formatted'] as const;

export type AddressParts = Partial<Record<(typeof PARTS)[number], string>>;

export interface AddressSuggestion {
  id: string;
  title: string;
  subtitle: string;
}

export type AddressSuggestResult =
  { outcome: 'suggested'; suggestions: AddressSuggestion[] } | { outcome: 'unavailable' };

export type AddressResolveResult = { outcome: 'resolved'; parts: AddressParts } | { outcome: 'unresolved' };

/** Reads an address as a lookup service gives it. Absent when it has no part that is known here. */
export function tambAddressPartsOf(value: unknown): AddressParts | undefined {
  if (!isUnknownRecord(value)) return undefined;
  const parts = PARTS.flatMap((name) => {
    const line = oneLine(value[name]);
    return line ? [[name, name === 'countryCode' ? line.toUpperCase() : line]] : [];
  });
  return parts.length ? Object.fromEntries(parts) : undefined;
}

/** One malformed entry spoils the list: the service then speaks of something else. */
export function tambAddressSuggestionsOf(value: unknown): AddressSuggestion[] | undefined {
  if (!Array.isArray(value) || !value.every(isSuggestion)) return undefined;
  return value
    .filter(({ title }) => title.trim() !== '')
    .map(({ id, title, subtitle }) => ({ id, title, subtitle }));
}

export const tambAddressSuggestionLine = ({ title, subtitle }: AddressSuggestion): string =>
  subtitle ? `${title}, ${subtitle}` : title;

const oneLine = (value: unknown): string =>
  typeof value === 'string'
    ? value
        .split(/\r?\n/)
        .map((line) => line.trim())
        .filter(Boolean)
        .join(', ')
    : '';

const isSuggestion = (value: unknown): value is AddressSuggestion =>
  isUnknownRecord(value) &&
  typeof value.id === 'string' &&
  value.id !== '' &&
  typeof value.title === 'string' &&
  typeof value.subtitle === 'string';
