const [NEW, NIL, END] = [0x84, 0x85, 0x86];

type Piece = number | readonly Piece[];
const flat = (piece: Piece): number[] => (typeof piece === 'number' ? [piece & 0xff] : piece.flatMap(flat));

export const integer = (value: number): Piece => (Math.abs(value) < 110 ? value : [0x81, value, value >> 8]);
const counted = (text: string): Piece => [integer(Buffer.byteLength(text)), [...Buffer.from(text)]];
export const group = (encodings: string, ...values: Piece[]): Piece => [NEW, counted(encodings), values];

export const object = (className: string, version: number, ...groups: Piece[]): Piece => [
  [NEW, NEW, NEW, counted(className), version, NIL],
  groups,
  END,
];

/** Little-endian. Every string and class is written anew, never referred to. */
export const typedstream = (...groups: Piece[]): Buffer =>
  Buffer.from(flat([4, counted('streamtyped'), integer(1000), groups]));

export function boxed(value: string | number | Uint8Array): Piece {
  if (typeof value === 'string') return object('NSString', 1, group('+', counted(value)));
  if (typeof value === 'number')
    return object('NSNumber', 0, group('*', NEW, NEW, counted('i')), group('i', integer(value)));
  return object('NSData', 0, group('i', integer(value.length)), group(`[${value.length}c]`, [...value]));
}

type Attributes = Record<string, Parameters<typeof boxed>[0]>;

/** Runs that are given the same attributes object share it in the archive. */
export function attributedArchive(...runs: [text: string, attributes: Attributes][]): Buffer {
  const written: Attributes[] = [];
  const runGroups = runs.map(([text, attributes]) => {
    if (written.includes(attributes))
      return group('iI', written.indexOf(attributes) + 1, integer(text.length));
    const entries = Object.entries(attributes);
    const members = entries.flat().map((member) => group('@', boxed(member)));
    return [
      group('iI', written.push(attributes), integer(text.length)),
      group('@', object('NSDictionary', 0, group('i', entries.length), members)),
    ];
  });
  const string = group('@', boxed(runs.map(([text]) => text).join('')));
  return typedstream(group('@', object('NSAttributedString', 0, string, runGroups)));
}

/** From objects that are already encoded, with references of one byte. The first is the top object. */
export function propertyListOfObjects(objects: readonly Piece[]): Buffer {
  const bytes = [...Buffer.from('bplist00')];
  const offsets = objects.map((encoded) => bytes.push(...flat(encoded)) - flat(encoded).length);
  const trailer = Buffer.alloc(32);
  trailer.set([2, 1], 6);
  trailer.writeUInt32BE(objects.length, 12);
  trailer.writeUInt32BE(bytes.length, 28);
  return Buffer.from([...bytes, ...flat(offsets.map((offset) => [offset >> 8, offset])), ...trailer]);
}

export function propertyList(top: unknown): Buffer {
  const objects: Piece[] = [];
  const marker = (type: number, count: number) => [type | 15, 0x11, count >> 8, count];
  function encode(value: unknown): Piece {
    if (typeof value === 'number') return [0x10, value];
    if (typeof value === 'string')
      return [marker(0x60, value.length), [...Buffer.from(value, 'utf16le').swap16()]];
    if (value instanceof Uint8Array) return [marker(0x40, value.length), [...value]];
    if (Array.isArray(value)) return [marker(0xa0, value.length), value.map(add)];
    const keys = Object.keys(Object(value));
    return [marker(0xd0, keys.length), keys.map(add), Object.values(Object(value)).map(add)];
  }
  function add(value: unknown): number {
    const number = objects.push([]) - 1;
    objects[number] = encode(value);
    return number;
  }
  add(top);
  return propertyListOfObjects(objects);
}
