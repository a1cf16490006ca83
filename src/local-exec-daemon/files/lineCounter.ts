import { isUtf8 } from 'node:buffer';

const LF = 0x0a;
const CR = 0x0d;
const NOTHING = new Uint8Array();

export class InvalidUtf8Error extends Error {
  override readonly name = 'InvalidUtf8Error';
  override readonly message = 'The file is not valid UTF-8.';
}

/** 1 for a byte that can't begin a sequence. */
function sequenceLength(lead: number): number {
  if (lead < 0xc2 || lead > 0xf4) return 1;
  if (lead < 0xe0) return 2;
  return lead < 0xf0 ? 3 : 4;
}

/** Where a sequence begins that is cut off by the end of the bytes, or their length when there is none. */
export function unfinishedTailStart(bytes: Uint8Array): number {
  for (let back = 1; back <= Math.min(3, bytes.length); back++) {
    const byte = bytes[bytes.length - back]!;
    if ((byte & 0xc0) !== 0x80) return sequenceLength(byte) > back ? bytes.length - back : bytes.length;
  }
  return bytes.length;
}

/** Counts line feeds in chunks of bytes, without decoding them. */
export class LineCounter {
  lines = 0;
  crlfCount = 0;
  lfOnlyCount = 0;
  /** The first line holds something before its line feed. */
  continuesLine: boolean;
  previousEndsWithCr: boolean;
  carry: Uint8Array;
  readonly #strict: boolean;

  constructor(previousEndsWithCr = false, carry: Uint8Array = NOTHING, strict = false) {
    this.previousEndsWithCr = previousEndsWithCr;
    this.carry = carry;
    this.continuesLine = carry.length > 0;
    this.#strict = strict;
  }

  count(chunk: Uint8Array): void {
    if (chunk.length === 0) return;
    if (this.#strict) this.#validate(chunk);
    if (this.lines === 0 && chunk[0] !== LF) this.continuesLine = true;
    for (let at = chunk.indexOf(LF); at !== -1; at = chunk.indexOf(LF, at + 1)) {
      this.lines++;
      if (at === 0 ? this.previousEndsWithCr : chunk[at - 1] === CR) this.crlfCount++;
      else this.lfOnlyCount++;
    }
    this.previousEndsWithCr = chunk.at(-1) === CR;
  }

  finish(): void {
    if (this.#strict && this.carry.length > 0) throw new InvalidUtf8Error();
  }

  #validate(chunk: Uint8Array): void {
    const [lead] = this.carry;
    const missing = lead === undefined ? 0 : sequenceLength(lead) - this.carry.length;
    this.carry = Buffer.concat([this.carry, chunk.subarray(0, missing)]);
    if (chunk.length < missing) return;
    const rest = chunk.subarray(missing);
    const tailStart = unfinishedTailStart(rest);
    if (!isUtf8(this.carry) || !isUtf8(rest.subarray(0, tailStart))) throw new InvalidUtf8Error();
    // A copy, since the caller may fill the chunk again.
    this.carry = Uint8Array.from(rest.subarray(tailStart));
  }
}
