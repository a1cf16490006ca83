import {
  AttributedString,
  dateOfAppleSeconds,
  type TextRun,
  type TypedGroup,
  typeNameOf,
} from './archivedValues.ts';
import type { DecodeBudget } from './decodeBudget.ts';
import { allEncodingsMatch } from './typeEncodings.ts';

/** What a class reads its fields with. */
export interface FieldDecoder {
  decodeTypedValues(): TypedGroup;
  decodeValueOfType(encoding: string): unknown;
  decodeDataObject(): Uint8Array;
}

interface Reading {
  fields: FieldDecoder;
  budget: DecodeBudget;
  /** Registers a container before its elements are read, since they may refer to it. */
  share<T>(container: T): T;
  decodeData(data: Uint8Array): unknown;
}

interface KnownClass {
  /** Absent where all versions are read alike. */
  version?: number;
  read(reading: Reading): unknown;
}

function asNumber(value: unknown): number {
  if (typeof value !== 'number') throw new Error(`Expected a number, not ${typeNameOf(value)}`);
  return value;
}

function asText(value: unknown): string {
  if (typeof value === 'string') return value;
  if (value instanceof Uint8Array) return new TextDecoder('utf-8', { ignoreBOM: true }).decode(value);
  throw new Error(`Expected a string, not ${typeNameOf(value)}`);
}

function readCount(fields: FieldDecoder, className: string): number {
  const count = asNumber(fields.decodeValueOfType('i'));
  if (count < 0) throw new Error(`${className} element count cannot be negative: ${count}`);
  return count;
}

const array: KnownClass = {
  version: 0,
  read({ fields, share }) {
    const elements = share<unknown[]>([]);
    for (let left = readCount(fields, 'NSArray'); left > 0; left--)
      elements.push(fields.decodeValueOfType('@'));
    return elements;
  },
};

const dictionary = (className: string): KnownClass => ({
  version: 0,
  read({ fields, share }) {
    const entries = share(new Map<unknown, unknown>());
    for (let left = readCount(fields, className); left > 0; left--)
      entries.set(fields.decodeValueOfType('@'), fields.decodeValueOfType('@'));
    return entries;
  },
});

/** A map takes many times the room of the plain values in it. */
const STEPS_PER_COPIED_ENTRY = 8;

function readAttributes({ fields, budget, decodeData }: Reading): Map<string, unknown> {
  const [entries] = fields.decodeTypedValues().values;
  if (!(entries instanceof Map)) throw new Error(`Expected a dictionary, not ${typeNameOf(entries)}`);
  // Two bytes refer to a dictionary of any size, which is copied here.
  budget.spend(entries.size * STEPS_PER_COPIED_ENTRY);
  return new Map(
    entries
      .entries()
      .map(([key, value]) => [asText(key), value instanceof Uint8Array ? decodeData(value) : value]),
  );
}

const attributedString: KnownClass = {
  version: 0,
  read(reading) {
    const string = asText(reading.fields.decodeTypedValues().values[0]);
    const byReference = new Map<unknown, Map<string, unknown>>();
    const runs: TextRun[] = [];
    for (let start = 0; start < string.length; ) {
      const [reference, count] = reading.fields.decodeTypedValues().values;
      const length = asNumber(count);
      if (length < 0) throw new Error(`Run length cannot be negative: ${length}`);
      const attributes = byReference.get(reference) ?? readAttributes(reading);
      byReference.set(reference, attributes);
      runs.push({ range: [start, length], attributes });
      start += length;
    }
    return new AttributedString(string, runs);
  },
};

const string: KnownClass = { read: ({ fields }) => asText(fields.decodeValueOfType('+')) };
const data: KnownClass = { read: ({ fields }) => fields.decodeDataObject() };
const boxedValue: KnownClass = {
  read: ({ fields }) => fields.decodeValueOfType(asText(fields.decodeValueOfType('*'))),
};

export const KNOWN_CLASSES: ReadonlyMap<string, KnownClass> = new Map(
  Object.entries<KnownClass>({
    NSDate: { version: 0, read: ({ fields }) => dateOfAppleSeconds(asNumber(fields.decodeValueOfType('d'))) },
    NSAttributedString: attributedString,
    NSMutableAttributedString: attributedString,
    NSArray: array,
    NSMutableArray: array,
    NSDictionary: dictionary('NSDictionary'),
    NSMutableDictionary: dictionary('NSMutableDictionary'),
    NSString: string,
    NSMutableString: string,
    NSData: data,
    NSMutableData: data,
    NSValue: boxedValue,
    NSNumber: boxedValue,
  }),
);

/** Reads a struct. Ranges are the only ones that messages hold. */
export const structValueOf = (
  name: string | null,
  encodings: readonly string[],
  fields: unknown[],
): object =>
  name === '_NSRange' && allEncodingsMatch(encodings, ['Q', 'Q'])
    ? { location: fields[0], length: fields[1] }
    : { name, fields };
