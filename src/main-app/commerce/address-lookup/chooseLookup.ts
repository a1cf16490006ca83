import { reportDesktopEdgeFailureClass } from '../../../foundation/errors/edgeFailures.ts';
import { lazy } from '../../../foundation/lazy.ts';
import type { NativeLoad } from '../../nativeModule.ts';
import { ADDRESS_AREA, type AddressLookup } from './addressLookup.ts';
import { createNativeAddressLookup, type NativeAddresses } from './native.ts';

export interface AddressLookupDeps {
  platform: string;
  loadNative(): NativeLoad<NativeAddresses>;
  remote: AddressLookup;
}

/** The Mac's own lookup where it loads, else the backend's. Chosen once, on first use. */
export function createAddressLookup({ platform, loadNative, remote }: AddressLookupDeps): AddressLookup {
  const chosen = lazy(() => {
    if (platform !== 'darwin') return remote;
    const load = loadNative();
    if (load.kind === 'loaded') return createNativeAddressLookup(load.native);
    reportDesktopEdgeFailureClass(ADDRESS_AREA, 'addon-load', load.loadError);
    return remote;
  });
  return {
    suggest: async (query, sessionToken) =>
      query.trim() === '' ? { outcome: 'suggested', suggestions: [] } : chosen().suggest(query, sessionToken),
    resolve: (suggestion, sessionToken) => chosen().resolve(suggestion, sessionToken),
  };
}
