import { isPlainRecord } from '../validate/records.ts';
import type { Value } from './value.ts';

/** How the parts of a value that JSON lacks are written on one kind of line. */
export interface CrossingForm {
  name(name: string): string;
  number(number: number): unknown;
  bytes(bytes: Uint8Array): unknown;
  /** Stands for a whole value or a list's item that is undefined; an undefined member is left out. */
  nothing: unknown;
}

/** Far beyond honest data, and well within what the stack holds. */
const DEEPEST = 500;

/** Writes a value out as plain data. Throws a `TypeError` that names the place of anything else. */
export function writeCrossing(value: unknown, form: CrossingForm): unknown {
  const place: (string | number)[] = [];

  const refuse = (what: string): never => {
    const steps = place.length > 8 ? [...place.slice(0, 8), '…'] : place;
    throw new TypeError(`${['value', ...steps].join('.')} can't leave this process: it is ${what}`);
  };
  const writeAt = (step: string | number, child: unknown): unknown => {
    place.push(step);
    const written = write(child);
    place.pop();
    return written;
  };
  const writeRecord = (record: object): unknown => {
    const members: [string, unknown][] = [];
    for (const [name, member] of Object.entries(record))
      if (member !== undefined) members.push([form.name(name), writeAt(name, member)]);
    return Object.fromEntries(members);
  };
  const write = (part: unknown): unknown => {
    switch (typeof part) {
      case 'string':
      case 'boolean':
        return part;
      case 'number':
        return form.number(part);
      case 'undefined':
        return form.nothing;
      case 'object':
        if (part === null) return null;
        if (place.length > DEEPEST) return refuse('nested too deeply, or holds itself');
        if (Array.isArray(part)) return Array.from(part, (item, index) => writeAt(index, item));
        if (isBytes(part)) return form.bytes(part);
        return isPlainRecord(part)
          ? writeRecord(part)
          : refuse(`a ${part.constructor?.name ?? 'live object'}`);
      default:
        return refuse(`a ${typeof part}`);
    }
  };
  return write(value);
}

const asIs: CrossingForm = {
  name: (name) => name,
  number: (number) => number,
  bytes: (bytes) => Uint8Array.from(bytes),
  nothing: undefined,
};

/** The receiver's own copy, for lines that carry more than text. */
export const copyValue = (value: Value): Value => writeCrossing(value, asIs) as Value;

/** They may come from another script world, whose classes are not this one's. */
const isBytes = (part: object): part is Uint8Array =>
  ArrayBuffer.isView(part) && (part as Uint8Array)[Symbol.toStringTag] === 'Uint8Array';
