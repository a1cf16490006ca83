import {
  type AddressResolveResult,
  type AddressSuggestion,
  type AddressSuggestResult,
  tambAddressPartsOf,
  tambAddressSuggestionsOf,
} from '../../../contracts/host/addresses.ts';
import { reportDesktopEdgeFailureClass } from '../../../foundation/errors/edgeFailures.ts';
import { reportWithoutMessage } from '../../main-edge/withoutMessages.ts';

export const ADDRESS_AREA = 'address-lookup';

/** Never throws: a form works without it. */
export interface AddressLookup {
  suggest(query: string, sessionToken: string): Promise<AddressSuggestResult>;
  resolve(suggestion: AddressSuggestion, sessionToken: string): Promise<AddressResolveResult>;
}

/** `ask` gives null when its service can't answer now. */
export async function suggestionsFrom(
  source: 'native' | 'backend',
  ask: () => Promise<unknown>,
): Promise<AddressSuggestResult> {
  try {
    const raw = await ask();
    const suggestions = tambAddressSuggestionsOf(raw);
    if (suggestions) return { outcome: 'suggested', suggestions };
    if (raw !== null) reportDesktopEdgeFailureClass(ADDRESS_AREA, 'parse', `unexpected-${source}-shape`);
  } catch (error) {
    reportWithoutMessage(ADDRESS_AREA, 'read', error);
  }
  return { outcome: 'unavailable' };
}

export async function partsFrom(ask: () => Promise<unknown>): Promise<AddressResolveResult> {
  try {
    const parts = tambAddressPartsOf(await ask());
    if (parts) return { outcome: 'resolved', parts };
  } catch (error) {
    reportWithoutMessage(ADDRESS_AREA, 'resolve', error);
  }
  return { outcome: 'unresolved' };
}
