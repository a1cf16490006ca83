import type { Value } from './value.ts';
import { type CrossingForm, writeCrossing } from './crossingValue.ts';

/**
 * Text for lines that carry nothing else. It is JSON, in which a record with the one member "$bytes", "$number" or
 * "$nothing" stands for what JSON lacks; names that begin with "$" get a second one.
 */
const asJson: CrossingForm = {
  name: (name) => (name.startsWith('$') ? `$${name}` : name),
  number: (number) =>
    Number.isFinite(number) && !Object.is(number, -0)
      ? number
      : { $number: Object.is(number, -0) ? '-0' : String(number) },
  bytes: (bytes) => ({ $bytes: bytes.toBase64() }),
  nothing: { $nothing: true },
};

/** Throws a `TypeError` for anything that is no plain data. */
export const encodeValue = (value: Value): string => JSON.stringify(writeCrossing(value, asJson));

/** Throws for a text that `encodeValue` didn't write. */
export const decodeValue = (text: string): Value => read(JSON.parse(text));

function read(part: unknown): Value {
  if (Array.isArray(part)) return part.map(read);
  if (typeof part !== 'object' || part === null) return part as Value;
  const members = Object.entries(part);
  const [first] = members;
  if (first && members.length === 1 && isMark(first[0])) return readMarked(first[0], first[1]);
  return Object.fromEntries(members.map(([name, member]) => [readName(name), read(member)]));
}

const isMark = (name: string) => name.startsWith('$') && !name.startsWith('$$');

function readName(name: string): string {
  if (isMark(name)) throw new TypeError(`"${name}" must be the only member of its object`);
  return name.startsWith('$') ? name.slice(1) : name;
}

function readMarked(mark: string, content: unknown): Value {
  if (mark === '$nothing') return undefined;
  if (mark === '$number' && typeof content === 'string') return Number(content);
  if (mark === '$bytes' && typeof content === 'string') return Uint8Array.fromBase64(content);
  throw new TypeError(`"${mark}" is unknown, or its value has the wrong type`);
}
