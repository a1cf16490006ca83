/** Head bytes, signed. Everything from `FIRST_REFERENCE` up is a small integer or a reference. */
export const TAG = { integer2: -127, integer4: -126, float: -125, new: -124, nil: -123, endOfObject: -122 };
const FIRST_REFERENCE = -110;

/** The numbers and byte runs that a typedstream is made of. */
export class StreamBytes {
  byteOrder: 'big' | 'little' = 'big';
  readonly #bytes: Buffer;
  #position = 0;

  constructor(bytes: Uint8Array) {
    this.#bytes = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.length);
  }

  get remaining(): number {
    return this.#bytes.length - this.#position;
  }

  take(count: number): Buffer {
    if (count > this.remaining)
      throw new Error(`Attempted to read ${count} bytes past the end of the typedstream`);
    return this.#bytes.subarray(this.#position, (this.#position += count));
  }

  head(): number {
    return this.take(1).readInt8();
  }

  integer(sign: 'signed' | 'unsigned', head = this.head()): number {
    if (head >= FIRST_REFERENCE) return sign === 'signed' ? head : head & 0xff;
    if (head !== TAG.integer2 && head !== TAG.integer4)
      throw new Error(`Invalid head tag in this context: ${head} (${head & 0xff})`);
    const bytes = this.#takeBigEndian(head === TAG.integer2 ? 2 : 4);
    return sign === 'signed' ? bytes.readIntBE(0, bytes.length) : bytes.readUIntBE(0, bytes.length);
  }

  floatingPoint(size: 4 | 8): number {
    const head = this.head();
    if (head !== TAG.float) return this.integer('signed', head);
    const bytes = this.#takeBigEndian(size);
    return size === 4 ? bytes.readFloatBE() : bytes.readDoubleBE();
  }

  reference(head: number): number {
    return this.integer('signed', head) - FIRST_REFERENCE;
  }

  #takeBigEndian(count: number): Buffer {
    const copy = Buffer.from(this.take(count));
    return this.byteOrder === 'big' ? copy : copy.reverse();
  }
}
