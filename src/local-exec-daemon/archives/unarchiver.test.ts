import { expect, test } from 'vitest';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { AttributedString } from './archivedValues.ts';
import {
  attributedArchive,
  boxed,
  group,
  integer,
  object,
  propertyList,
  propertyListOfObjects,
  typedstream,
} from './testing/archiveWriter.ts';
import { encodingsMatch } from './typeEncodings.ts';
import { Unarchiver } from './unarchiver.ts';

const rootOf = (bytes: Uint8Array) => Unarchiver.open(bytes).decodeSingleRoot();
const runsOf = (root: unknown) => (root instanceof AttributedString ? root.runs : []);

/** Written by hand with class chains, and with references to strings and classes, as the system writes it. */
const WITH_REFERENCES = Buffer.from(
  '\x04\x0bstreamtyped\x81\xe8\x03\x84\x01@\x84\x84\x84\x12NSAttributedString\x00\x84\x84\x08NSObject\x00\x85' +
    '\x92\x84\x84\x84\x08NSString\x01\x94\x84\x01+\x02Hi\x86\x84\x02iI\x01\x02' +
    '\x92\x84\x84\x84\x0cNSDictionary\x00\x94\x84\x01i\x01\x92\x84\x96\x96\x04part\x86' +
    '\x92\x84\x84\x84\x08NSNumber\x00\x84\x84\x07NSValue\x00\x94\x84\x01*\x84\x99\x99\x07\x86\x86\x86',
  'latin1',
);

test('references lead to shared strings and classes', () => {
  expect(rootOf(WITH_REFERENCES)).toEqual({
    string: 'Hi',
    runs: [{ range: [0, 2], attributes: new Map([['part', 7]]) }],
  });
});

test('runs count UTF-16 units and share attributes, whose data is opened unless the mode forbids it', () => {
  const [inner, noise] = [propertyList({ t: 'x' }), Buffer.from([1, 2])];
  const shared = { inner, noise };
  const archive = attributedArchive(['😀', shared], ['a'.repeat(300), {}], ['!', shared]);
  const [first, second, third] = runsOf(rootOf(archive));
  expect([second?.range, third?.range]).toEqual([
    [2, 300],
    [302, 1],
  ]);
  expect(third?.attributes).toBe(first?.attributes);
  expect(Object.fromEntries(first?.attributes ?? [])).toEqual({ inner: { text: 'x' }, noise });
  expect(runsOf(Unarchiver.open(archive, 'none').decodeSingleRoot())[0]?.attributes.get('inner')).toEqual(
    inner,
  );
});

test.for<[string, Uint8Array, unknown]>([
  ['a date', typedstream(group('@', object('NSDate', 0, group('d', 0)))), new Date('2001-01-01T00:00:00Z')],
  ['a struct', typedstream(group('{p=c[2S]}', -1, 200, 0x81, 0, 1)), { name: 'p', fields: [-1, [200, 256]] }],
  [
    'big-endian numbers',
    Buffer.from('\x04\x0btypedstream\x81\x03\xe8\x84\x01f\x83\x3f\xc0\0\0', 'latin1'),
    1.5,
  ],
  [
    'a keyed archive',
    propertyList({
      otr: { 0: { lo: 1, le: 2 } },
      ec: { 0: [{ t: typedstream(group('@', boxed('é'))) }], 1: 5 },
    }),
    { originalTextRange: [1, 2], editedContent: { 0: [{ text: 'é' }], 1: 5 } },
  ],
])('decodes %s', ([, bytes, expected]) => expect(rootOf(bytes)).toEqual(expected));

const doubling = Array.from({ length: 60 }, (_, index) =>
  index === 59 ? [0x10, 1] : [0xa2, index + 1, index + 1],
);

/**
 * A string in which each run refers to the same large dictionary, the fifth entry of the table, by a number of its own.
 */
function runsSharing(members: ReturnType<typeof boxed>[]) {
  const entries = members.map((member) => group('@', member));
  const dictionary = object('NSDictionary', 0, group('i', integer(members.length / 2)), entries);
  const runs = Array.from({ length: 10_000 }, (_, index) => [
    group('iI', integer(index), 1),
    group('@', index === 0 ? dictionary : 0x96),
  ]);
  return typedstream(
    group('@', object('NSAttributedString', 0, group('@', boxed('a'.repeat(10_000))), runs)),
  );
}
const manyMembers = Array.from({ length: 5000 }, (_, index) => boxed(String(index)));

test.for<[string, Uint8Array]>([
  ['Archive contains no values', typedstream()],
  ['Archive contains 2 root values', typedstream(group('i', 1), group('i', 2))],
  ['root value is a group of 2 values', typedstream(group('ii', 1, 2))],
  ['Unsupported version: 1', typedstream(group('@', object('NSArray', 1)))],
  [
    'NSArray element count cannot be negative: -1',
    typedstream(group('@', object('NSArray', 0, group('i', -1)))),
  ],
  [
    'Expected type encodings d, but got type encodings i',
    typedstream(group('@', object('NSDate', 0, group('i', 0)))),
  ],
  ['should point to an object of type object', typedstream(group('@', object('Other', 0, group('@', 0x93))))],
  ['more values than its size allows', typedstream(group('[99999[99999!]]'))],
  ['more values than its size allows', propertyListOfObjects(doubling)],
  ['more values than its size allows', runsSharing(manyMembers)],
  ['more values than its size allows', runsSharing([boxed('key'), boxed(new Uint8Array(30_000))])],
  ['nested too deeply', propertyListOfObjects([[0xa1, 0]])],
  ['past the end', propertyListOfObjects([[0xaf, 0x12, 255, 255, 255, 255]])],
])('refuses with "%s"', ([problem, bytes]) => expect(() => rootOf(bytes)).toThrow(problem));

test('decoding a damaged archive gives a value or a proper error, whichever byte is wrong', () => {
  for (const archive of [WITH_REFERENCES, propertyList({ ec: ['a', 1] })])
    for (const index of archive.keys()) {
      expect(() => rootOf(archive.subarray(0, index))).toThrow();
      for (const byte of [0, 0x7f, 0x82, 0x84, 0x85, 0x92, 0xff]) {
        const decoded = attemptSync(() => rootOf(archive.with(index, byte)));
        if (!decoded.ok) expect(String(decoded.error)).toMatch(/^Error: /);
      }
    }
});

test('a struct named "?" matches any name', () => {
  expect([
    encodingsMatch('{?=ii}', '{p=ii}'),
    encodingsMatch('{q=ii}', '{p=ii}'),
    encodingsMatch('{?=i}', '{ii}'),
  ]).toEqual([true, false, false]);
});

test('an object can refer to itself', () => {
  const root = rootOf(typedstream(group('@', object('NSArray', 0, group('i', 1), group('@', 0x92)))));
  expect(Array.isArray(root) && root[0] === root).toBe(true);
});
