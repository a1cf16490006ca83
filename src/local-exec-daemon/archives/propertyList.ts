import { dateOfAppleSeconds } from './archivedValues.ts';
import type { DecodeBudget } from './decodeBudget.ts';

const MAGIC = 'bplist00';
const TRAILER_LENGTH = 32;
const TYPE = {
  simple: 0,
  integer: 1,
  real: 2,
  date: 3,
  data: 4,
  ascii: 5,
  utf16: 6,
  uid: 8,
  array: 10,
  set: 12,
  dictionary: 13,
};
/** Takes the place of a count in a marker's low half when the count follows as an integer. */
const LONG_COUNT = 15;

const damaged = (problem: string) => new Error(`Damaged binary property list: ${problem}`);

/** Gives the top object. */
export function parseBinaryPropertyList(archive: Uint8Array, budget: DecodeBudget): unknown {
  const bytes = Buffer.from(archive.buffer, archive.byteOffset, archive.length);
  if (bytes.length < MAGIC.length + TRAILER_LENGTH || bytes.toString('latin1', 0, MAGIC.length) !== MAGIC)
    throw new Error('Neither a typedstream nor a binary property list');

  function slice(at: number, length: number): Buffer {
    if (at + length > bytes.length) throw damaged('a value lies past the end');
    budget.spendOnBytes(length);
    return bytes.subarray(at, at + length);
  }
  const unsigned = (at: number, size: number) => slice(at, size).reduce((sum, byte) => sum * 256 + byte, 0);

  const trailer = bytes.length - TRAILER_LENGTH;
  const offsetSize = unsigned(trailer + 6, 1);
  const referenceSize = unsigned(trailer + 7, 1);
  const objectCount = unsigned(trailer + 8, 8);
  const offsetTable = unsigned(trailer + 24, 8);
  if (offsetSize === 0 || referenceSize === 0) throw damaged('its trailer names no sizes');

  function readReferences(at: number, count: number): unknown[] {
    slice(at, count * referenceSize);
    return Array.from({ length: count }, (_, index) =>
      readObject(unsigned(at + index * referenceSize, referenceSize)),
    );
  }

  function readCounted(type: number, at: number, count: number): unknown {
    switch (type) {
      case TYPE.data:
        return slice(at, count);
      case TYPE.ascii:
        return slice(at, count).toString('latin1');
      case TYPE.utf16:
        return Buffer.from(slice(at, count * 2))
          .swap16()
          .toString('utf16le');
      case TYPE.array:
      case TYPE.set:
        return readReferences(at, count);
      case TYPE.dictionary: {
        const members = readReferences(at, count * 2);
        return Object.fromEntries(
          members.slice(0, count).map((key, index) => [String(key), members[count + index]]),
        );
      }
      default:
        throw damaged(`unknown type ${type}`);
    }
  }

  function readAt(offset: number): unknown {
    const marker = unsigned(offset, 1);
    const [type, low, at] = [marker >> 4, marker & 15, offset + 1];
    switch (type) {
      case TYPE.simple:
        return low === 8 || low === 9 ? low === 9 : null;
      case TYPE.integer:
        return low === 3 ? Number(slice(at, 8).readBigInt64BE()) : unsigned(at, 2 ** low);
      case TYPE.real:
        return low === 2 ? slice(at, 4).readFloatBE() : slice(at, 8).readDoubleBE();
      case TYPE.date:
        return dateOfAppleSeconds(slice(at, 8).readDoubleBE());
      case TYPE.uid:
        return { UID: unsigned(at, low + 1) };
      default: {
        if (low !== LONG_COUNT) return readCounted(type, at, low);
        const countSize = 2 ** (unsigned(at, 1) & 15);
        return readCounted(type, at + 1 + countSize, unsigned(at + 1, countSize));
      }
    }
  }

  function readObject(number: number): unknown {
    if (number >= objectCount) throw damaged(`no object has the number ${number}`);
    return budget.nested(() => readAt(unsigned(offsetTable + number * offsetSize, offsetSize)));
  }

  return readObject(unsigned(trailer + 16, 8));
}
