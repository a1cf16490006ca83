import { isPlainRecord } from '../../foundation/validate/records.ts';
import type { DecodeBudget } from './decodeBudget.ts';
import { parseBinaryPropertyList } from './propertyList.ts';

const LONG_NAMES = new Map(
  Object.entries({
    ec: 'editedContent',
    ep: 'editedParts',
    rp: 'retractedParts',
    euh: 'editingUserHandle',
    bcg: 'backwardsCompatibilityGuid',
    d: 'date',
    t: 'text',
    otr: 'originalTextRange',
    amc: 'associatedMessageContent',
    ams: 'associatedMessageSummary',
  }),
);

/** Reads the property lists in which Messages keeps edits and retractions, and spells their keys out. */
export class KeyedReader {
  readonly #bytes: Uint8Array;
  readonly #budget: DecodeBudget;
  readonly #decodeData: (data: Uint8Array) => unknown;

  constructor(bytes: Uint8Array, budget: DecodeBudget, decodeData: (data: Uint8Array) => unknown) {
    this.#bytes = bytes;
    this.#budget = budget;
    this.#decodeData = decodeData;
  }

  read(): unknown[] {
    return [this.#expand(parseBinaryPropertyList(this.#bytes, this.#budget))];
  }

  #expand(value: unknown): unknown {
    if (Array.isArray(value)) return value.map((element) => this.#expand(element));
    if (value instanceof Uint8Array) return this.#decodeData(value);
    if (!isPlainRecord(value)) return value;
    if ('0' in value && !('1' in value)) return this.#expand(value[0]);
    const entries = Object.entries(value);
    if (entries.length === 2 && 'lo' in value && 'le' in value) return [value.lo, value.le];
    return Object.fromEntries(
      entries.map(([key, member]) => [LONG_NAMES.get(key) ?? key, this.#expand(member)]),
    );
  }
}
