import {
  TAMB_ADDRESS_LOOKUP_QUERY_MAX_LENGTH,
  tambAddressSuggestionLine,
} from '../../../contracts/host/addresses.ts';
import { loadMacModule } from '../../nativeModule.ts';
import { type AddressLookup, partsFrom, suggestionsFrom } from './addressLookup.ts';

export interface NativeAddresses {
  suggest_addresses_async(query: string): Promise<unknown>;
  resolve_address_async(id: string): Promise<unknown>;
}

export const loadNativeAddresses = (platform: string) =>
  loadMacModule<NativeAddresses>(platform, 'tamb-address-lookup', [
    'suggest_addresses_async',
    'resolve_address_async',
  ]);

export function createNativeAddressLookup(native: NativeAddresses): AddressLookup {
  const suggest = (query: string) => suggestionsFrom('native', () => native.suggest_addresses_async(query));
  const resolveId = (id: string) => partsFrom(() => native.resolve_address_async(id));
  return {
    suggest,
    async resolve(picked) {
      const first = await resolveId(picked.id);
      if (first.outcome === 'resolved') return first;
      // The module forgets the ids of earlier searches, so the same address is searched for again.
      const again = await suggest(
        tambAddressSuggestionLine(picked).slice(0, TAMB_ADDRESS_LOOKUP_QUERY_MAX_LENGTH),
      );
      const same =
        again.outcome === 'suggested' &&
        again.suggestions.find(
          ({ title, subtitle }) => title === picked.title && subtitle === picked.subtitle,
        );
      return same ? resolveId(same.id) : first;
    },
  };
}
