import type { AddressParts, AddressSuggestion } from '../../../../contracts/host/addresses.ts';
import type { Client } from '../../../client/client.ts';
import { captureError } from '../../../platform/errorReports.ts';

export interface AddressLookup {
  suggest(query: string, signal: AbortSignal): Promise<AddressSuggestion[]>;
  resolve(suggestion: AddressSuggestion, signal: AbortSignal): Promise<AddressParts | undefined>;
}

/**
 * Never rejects: without a lookup, the user types on. The host's failures can be reported, since they quote no address.
 */
export function createAddressLookup(desktop: Client['desktop']): AddressLookup {
  // A session is the typing up to one resolved address.
  let sessionToken = crypto.randomUUID();
  const reportUnless = (signal: AbortSignal) => (error: unknown) => {
    if (!signal.aborted) captureError(error, { area: 'address-lookup', level: 'warning' });
  };
  return {
    async suggest(query, signal) {
      const answer = await desktop
        .suggestAddresses({ query, sessionToken }, { signal })
        .catch(reportUnless(signal));
      return answer?.outcome === 'suggested' ? answer.suggestions : [];
    },
    async resolve(suggestion, signal) {
      const request = { suggestion, sessionToken };
      sessionToken = crypto.randomUUID();
      const answer = await desktop.resolveAddress(request, { signal }).catch(reportUnless(signal));
      return answer?.outcome === 'resolved' ? answer.parts : undefined;
    },
  };
}
