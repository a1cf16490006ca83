import { structuralEquals } from '../../foundation/resources/structuralEquals.ts';

type Entry = Readonly<Record<string, unknown>>;

export interface TranscriptParity {
  gatewayEntries: number;
  storeEntries: number;
  matched: number;
  mismatched: number;
  missing: number;
  extra: number;
  /** Entries that the store may still be about to get. */
  staleTail: number;
}

/** How far the gateway and the backend's store tell the same transcript. Both oldest first. */
export function compareTranscriptParity(
  gatewayEntries: readonly Entry[],
  storeEntries: readonly Entry[],
): TranscriptParity {
  const inGateway = new Set(gatewayEntries.map((entry) => entry.id));
  const inStore = new Map(storeEntries.map((entry) => [entry.id, entry]));
  const newestShared = gatewayEntries.findLastIndex((entry) => inStore.has(entry.id));
  const parity = { matched: 0, mismatched: 0, missing: 0 };
  let staleTail = gatewayEntries.length - 1 - newestShared;
  for (const entry of gatewayEntries.slice(0, newestShared + 1)) {
    const counterpart = inStore.get(entry.id);
    if (!counterpart) parity.missing++;
    else if (structuralEquals(contentOf(entry), contentOf(counterpart))) parity.matched++;
    else if (isChanging(entry) || isChanging(counterpart)) staleTail++;
    else parity.mismatched++;
  }
  const firstShared = Math.max(
    0,
    storeEntries.findIndex((entry) => inGateway.has(entry.id)),
  );
  const extra = storeEntries.slice(firstShared).filter((entry) => !inGateway.has(entry.id)).length;
  return {
    gatewayEntries: gatewayEntries.length,
    storeEntries: storeEntries.length,
    ...parity,
    extra,
    staleTail,
  };
}

/** Each side counts its entries for itself. */
const contentOf = (entry: Entry) => ({ ...entry, seq: undefined });

const isChanging = (entry: Entry) => entry.streaming === true || entry.isStreaming === true;
