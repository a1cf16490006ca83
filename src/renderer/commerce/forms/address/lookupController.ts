/** Ends a form's lookups when a newer one replaces them, or when the form closes. */
export function createAddressLookupController() {
  let pick: AbortController | undefined;
  const postalCodes = new Map<string, AbortController>();
  const cancelPick = () => pick?.abort();
  return {
    cancelPick,
    startPick(): AbortSignal {
      cancelPick();
      pick = new AbortController();
      return pick.signal;
    },
    startPostalCode(fieldId: string): AbortSignal {
      postalCodes.get(fieldId)?.abort();
      const lookup = new AbortController();
      postalCodes.set(fieldId, lookup);
      return lookup.signal;
    },
    abortAll() {
      cancelPick();
      for (const lookup of postalCodes.values()) lookup.abort();
      postalCodes.clear();
    },
  };
}
