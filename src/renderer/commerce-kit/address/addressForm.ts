import { useRef, useState } from 'react';
import { fitsCountry } from '../../../foundation/model/postal/postalCodes.ts';
import { regionsOf } from '../../../foundation/model/postal/regions.ts';
import { plainFigures } from '../../../foundation/plainFigures.ts';
import type { BillingAddress } from '../../client/credits/prepaid.ts';

export interface AddressFieldValues {
  country: string;
  state: string;
  addressLine1: string;
  addressLine2: string;
  city: string;
  postalCode: string;
}

const codes = (text: string): ReadonlySet<string> => new Set(text.split(' '));
const CITY_OPTIONAL = codes('AE AG CO GI HK ID JP KY MO NR SG SM VG VN');
/** Countries of their own here, though people write to them as to states. They have ZIP codes, too. */
const US_TERRITORIES = codes('AS GU MP PR VI');
/** Nobody there has a postal code to type. */
const WITHOUT_POSTAL_CODES = codes(
  'AE AG AO AW BF BI BJ BO BS BW BZ CD CF CG CI CK CM CW DJ DM ER FJ GA GD GM GQ GY HK KI KM KP LY ML MO MR MW NU QA RW SB SC SL SR ST SX SY TD TG TK TL TO TV UG VU YE ZW',
);

const lacksPostalCode = (country: string, postalCode: string): boolean =>
  postalCode.trim() === '' && !WITHOUT_POSTAL_CODES.has(country);
const fitsPostalCode = (country: string, postalCode: string): boolean =>
  fitsCountry(US_TERRITORIES.has(country) ? 'US' : country, postalCode.trim());

/** The address as the service takes it. Undefined if the country or a fitting postal code is missing. */
export function normalizeBillingAddress(address: BillingAddress): BillingAddress | undefined {
  const regionCode = address.regionCode.trim().toUpperCase();
  const postalCode = plainFigures(address.postalCode).trim();
  if (!regionCode || lacksPostalCode(regionCode, postalCode) || !fitsPostalCode(regionCode, postalCode))
    return undefined;
  const addressLines = (address.addressLines ?? []).map((line) => line.trim()).filter(Boolean);
  const administrativeAreaCode = address.administrativeAreaCode?.trim();
  const locality = address.locality?.trim();
  return {
    regionCode,
    postalCode,
    ...(addressLines.length > 0 && { addressLines }),
    ...(administrativeAreaCode && { administrativeAreaCode }),
    ...(locality && { locality }),
  };
}

function fieldsOf(seed: Partial<BillingAddress>): AddressFieldValues {
  const [addressLine1 = '', addressLine2 = ''] = seed.addressLines ?? [];
  const { administrativeAreaCode: area = '', locality: city = '', postalCode = '' } = seed;
  const region = seed.regionCode?.trim().toUpperCase() ?? '';
  const isTerritory = region === 'US' && US_TERRITORIES.has(area);
  return {
    ...(isTerritory ? { country: area, state: '' } : { country: region, state: area }),
    addressLine1,
    addressLine2,
    city,
    postalCode,
  };
}

const addressOf = (fields: AddressFieldValues): BillingAddress => ({
  regionCode: fields.country,
  postalCode: fields.postalCode,
  administrativeAreaCode: fields.state,
  addressLines: [fields.addressLine1, fields.addressLine2],
  locality: fields.city,
});

/** A change of country drops the state, even if the new country has one with the same code. */
function changed(fields: AddressFieldValues, patch: Partial<AddressFieldValues>): AddressFieldValues {
  const next = { ...fields, ...patch };
  const isElsewhere = patch.state === undefined && next.country !== fields.country;
  const isKnown = regionsOf(next.country).some(({ value }) => value === next.state);
  return isElsewhere || (patch.state !== undefined && !isKnown) ? { ...next, state: '' } : next;
}

const areEqual = (one: AddressFieldValues, other: AddressFieldValues): boolean =>
  (Object.keys(one) as (keyof AddressFieldValues)[]).every((name) => one[name] === other[name]);

export interface AddressFormOptions {
  seed?: BillingAddress | undefined;
  /** Used when there is no address to begin with. */
  defaultCountry?: string | undefined;
  /** `typed`: more may follow at once. */
  onChange?(address: BillingAddress, how: { typed: boolean }): void;
}

/** A billing address while it is typed. Nothing of it is kept elsewhere. */
export function useAddressForm({ seed, defaultCountry = '', onChange }: AddressFormOptions) {
  const [initial] = useState(() => fieldsOf(seed ?? { regionCode: defaultCountry }));
  const [fields, setShown] = useState(initial);
  /** Ahead of the drawn fields when two changes come at once. */
  const latest = useRef(initial);
  const committed = useRef(initial);
  /**
   * The fields before the country began to change. Typing its name may pass other countries, which would drop the
   * state.
   */
  const settled = useRef(initial);
  const setFields = (patch: Partial<AddressFieldValues>, { typed = true } = {}) => {
    const { country, state } = patch.country === undefined ? latest.current : settled.current;
    const next = changed({ ...latest.current, country, state }, patch);
    if (patch.country === undefined) settled.current = next;
    latest.current = next;
    if (!typed) committed.current = next;
    setShown(next);
    onChange?.(addressOf(next), { typed });
  };
  const { country, state, addressLine1, addressLine2, city, postalCode } = fields;
  const states = regionsOf(country);
  const cityOptional = CITY_OPTIONAL.has(country);
  const problems = {
    countryMissing: country === '',
    streetMissing: (addressLine1 + addressLine2).trim() === '',
    cityMissing: city.trim() === '' && !cityOptional,
    stateMissing: states.length > 0 && state === '',
    postalMissing: lacksPostalCode(country, postalCode),
    postalMalformed: country !== '' && postalCode.trim() !== '' && !fitsPostalCode(country, postalCode),
  };
  return {
    address: addressOf(fields),
    fields,
    country,
    states,
    /** Both lines, since there is only one field. */
    street: [addressLine1, addressLine2].filter((line) => line.trim()).join(', ') || addressLine1,
    /** The typed text is the whole street: no flat of another one may stay behind it. */
    typeStreet: (street: string) => setFields({ addressLine1: street, addressLine2: '' }),
    cityOptional,
    ...problems,
    isComplete: !Object.values(problems).includes(true),
    edited: !areEqual(fields, initial),
    setFields,
    /** Reports what was typed as final. */
    commit() {
      if (!areEqual(latest.current, committed.current)) setFields({}, { typed: false });
    },
  };
}
export type AddressForm = ReturnType<typeof useAddressForm>;
