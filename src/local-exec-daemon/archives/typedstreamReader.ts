import { StreamBytes, TAG } from './streamBytes.ts';
import { parseArrayEncoding, parseStructEncoding, splitEncodings } from './typeEncodings.ts';

export type ReferenceType = 'object' | 'class' | 'C string';

export type ReaderEvent =
  | { kind: 'Value'; value: number | Uint8Array | null }
  | { kind: 'CString' | 'Atom' | 'Selector'; text: string | null }
  | { kind: 'SingleClass'; name: string; version: number }
  | { kind: 'ObjectReference'; type: ReferenceType; number: number }
  | { kind: 'ByteArray'; element: 'c' | 'C'; bytes: Uint8Array }
  | { kind: 'BeginTypedValues'; encodings: string[] }
  | { kind: 'BeginArray'; element: string; length: number }
  | { kind: 'BeginStruct'; fields: string[]; name: string | null }
  | { kind: 'BeginObject' | 'EndObject' | 'EndTypedValues' | 'EndArray' | 'EndStruct' };

type Events = Generator<ReaderEvent, void>;

/** The bytes don't begin as a typedstream does, and may be an archive of another kind. */
export class NotTypedstreamError extends Error {
  override readonly name = 'NotTypedstreamError';
}

const NEXTSTEP_VERSION = 3;
const CURRENT_VERSION = 4;
const SIGNATURE_LENGTH = 11;
const MAX_ENCODING_LENGTH = 1024;
const BYTE_ORDERS = new Map<string, 'big' | 'little'>([
  ['typedstream', 'big'],
  ['streamtyped', 'little'],
]);
const NIL: ReaderEvent = { kind: 'Value', value: null };

function required<T>(value: T | null, problem: string): T {
  if (value === null) throw new Error(problem);
  return value;
}

/** Turns the stream of Apple's classic archiver into events. It knows nothing of any class. */
export class TypedstreamReader implements Iterable<ReaderEvent> {
  readonly streamerVersion: number;
  readonly byteOrder: 'big' | 'little';
  readonly systemVersion: number;
  readonly #bytes: StreamBytes;
  readonly #sharedStrings: string[] = [];

  constructor(archive: Uint8Array) {
    const bytes = (this.#bytes = new StreamBytes(archive));
    const version = (this.streamerVersion = bytes.integer('unsigned'));
    const length = bytes.integer('unsigned');
    if (version === NEXTSTEP_VERSION)
      throw new NotTypedstreamError(`Old NeXTSTEP streamer version (${version}) not supported (yet?)`);
    if (version !== CURRENT_VERSION) throw new NotTypedstreamError(`Invalid streamer version: ${version}`);
    if (length !== SIGNATURE_LENGTH)
      throw new NotTypedstreamError(
        `The signature string must be exactly ${SIGNATURE_LENGTH} bytes long, not ${length}`,
      );
    const byteOrder = BYTE_ORDERS.get(bytes.take(length).toString('latin1'));
    this.byteOrder = bytes.byteOrder = required(byteOrder ?? null, 'Invalid signature string');
    this.systemVersion = bytes.integer('unsigned');
  }

  *[Symbol.iterator](): Events {
    while (this.#bytes.remaining > 0) yield* this.#group(this.#bytes.head());
  }

  #unsharedString(): Buffer | null {
    const head = this.#bytes.head();
    return head === TAG.nil ? null : this.#bytes.take(this.#bytes.integer('unsigned', head));
  }

  #sharedString(head = this.#bytes.head()): string | null {
    if (head === TAG.nil) return null;
    if (head !== TAG.new) {
      const number = this.#bytes.reference(head);
      return required(this.#sharedStrings[number] ?? null, `No shared string has the number ${number}`);
    }
    const text = required(
      this.#unsharedString(),
      'Literal shared string cannot contain a nil unshared string',
    ).toString('latin1');
    this.#sharedStrings.push(text);
    return text;
  }

  #nilOrReference(head: number, type: ReferenceType): ReaderEvent {
    return head === TAG.nil ? NIL : { kind: 'ObjectReference', type, number: this.#bytes.reference(head) };
  }

  #cString(): ReaderEvent {
    const head = this.#bytes.head();
    if (head !== TAG.new) return this.#nilOrReference(head, 'C string');
    const text = required(this.#sharedString(), 'Literal C string cannot contain a nil shared string');
    return { kind: 'CString', text };
  }

  *#classChain(): Events {
    let head = this.#bytes.head();
    for (; head === TAG.new; head = this.#bytes.head()) {
      const name = required(this.#sharedString(), 'Class name cannot be nil');
      yield { kind: 'SingleClass', name, version: this.#bytes.integer('signed') };
    }
    yield this.#nilOrReference(head, 'class');
  }

  *#object(): Events {
    const first = this.#bytes.head();
    if (first !== TAG.new) return yield this.#nilOrReference(first, 'object');
    yield { kind: 'BeginObject' };
    yield* this.#classChain();
    for (let head = this.#bytes.head(); head !== TAG.endOfObject; head = this.#bytes.head())
      yield* this.#group(head);
    yield { kind: 'EndObject' };
  }

  *#array(encoding: string): Events {
    const { length, element } = parseArrayEncoding(encoding);
    if (element === 'c' || element === 'C')
      return yield { kind: 'ByteArray', element, bytes: this.#bytes.take(length) };
    yield { kind: 'BeginArray', element, length };
    for (let index = 0; index < length; index++) yield* this.#value(element);
    yield { kind: 'EndArray' };
  }

  *#struct(encoding: string): Events {
    const struct = parseStructEncoding(encoding);
    yield { kind: 'BeginStruct', ...struct };
    for (const field of struct.fields) yield* this.#value(field);
    yield { kind: 'EndStruct' };
  }

  #plainValue(encoding: string): number | Uint8Array | null {
    if (/^[CB]$/.test(encoding)) return this.#bytes.take(1).readUInt8();
    if (/^[SILQ]$/.test(encoding)) return this.#bytes.integer('unsigned');
    if (/^[silq]$/.test(encoding)) return this.#bytes.integer('signed');
    if (encoding === 'c') return this.#bytes.take(1).readInt8();
    if (encoding === 'f' || encoding === 'd') return this.#bytes.floatingPoint(encoding === 'f' ? 4 : 8);
    if (encoding === '+') return this.#unsharedString();
    if (encoding === '!') return null;
    throw new Error(`Don't know how to read a value with type encoding ${encoding}`);
  }

  *#value(encoding: string): Events {
    if (encoding === '@') yield* this.#object();
    else if (encoding === '#') yield* this.#classChain();
    else if (encoding === '*') yield this.#cString();
    else if (encoding === '%') yield { kind: 'Atom', text: this.#sharedString() };
    else if (encoding === ':') yield { kind: 'Selector', text: this.#sharedString() };
    else if (encoding.startsWith('[')) yield* this.#array(encoding);
    else if (encoding.startsWith('{')) yield* this.#struct(encoding);
    else yield { kind: 'Value', value: this.#plainValue(encoding) };
  }

  *#group(head: number): Events {
    const text = required(this.#sharedString(head), 'Encountered nil type encoding string');
    if (text.length > MAX_ENCODING_LENGTH) throw new Error('Type encoding string is too long');
    const encodings = splitEncodings(text);
    yield { kind: 'BeginTypedValues', encodings };
    for (const encoding of encodings) yield* this.#value(encoding);
    yield { kind: 'EndTypedValues' };
  }
}
