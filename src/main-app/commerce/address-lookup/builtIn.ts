import { resolveBuiltInAddress, suggestBuiltInAddresses } from '../../../contracts/host/builtInAddresses.ts';
import { type AddressLookup, partsFrom } from './addressLookup.ts';

/** Answers from a small address book, and asks nobody. */
export const createBuiltInAddressLookup = (): AddressLookup => ({
  suggest: async (query) => ({
    outcome: 'suggested',
    suggestions: query.trim() === '' ? [] : suggestBuiltInAddresses(query),
  }),
  resolve: ({ id }) => partsFrom(async () => resolveBuiltInAddress(id)),
});
