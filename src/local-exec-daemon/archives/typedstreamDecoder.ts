import { CClass, TypedGroup, typeNameOf } from './archivedValues.ts';
import type { DecodeBudget } from './decodeBudget.ts';
import { type FieldDecoder, KNOWN_CLASSES, structValueOf } from './knownClasses.ts';
import type { ReaderEvent, ReferenceType, TypedstreamReader } from './typedstreamReader.ts';

interface Shared {
  type: ReferenceType;
  value: unknown;
}

interface DecoderDeps {
  budget: DecodeBudget;
  fields: FieldDecoder;
  decodeData(data: Uint8Array): unknown;
}

/** Builds values from a reader's events, and keeps the table that references point into. */
export function createTypedstreamDecoder(
  reader: TypedstreamReader,
  { budget, fields, decodeData }: DecoderDeps,
) {
  const events = reader[Symbol.iterator]();
  const table: Shared[] = [];

  function next(): ReaderEvent {
    const { done, value } = events.next();
    if (done) throw new Error('End of typedstream reached');
    return value;
  }

  function expectEvent(kind: ReaderEvent['kind']): void {
    const found = next().kind;
    if (found !== kind) throw new Error(`Expected ${kind}, not ${found}`);
  }

  function lookUp({ type, number }: { type: ReferenceType; number: number }): unknown {
    const entry = table[number];
    if (entry?.type !== type)
      throw new Error(`Object reference type mismatch: reference should point to an object of type ${type}`);
    return entry.value;
  }

  function decodeClassChain(first: ReaderEvent): CClass | null {
    const singles: { name: string; version: number; entry: Shared }[] = [];
    let event = first;
    for (; event.kind === 'SingleClass'; event = next()) {
      const entry: Shared = { type: 'class', value: null };
      table.push(entry);
      singles.push({ ...event, entry });
    }
    if (event.kind !== 'ObjectReference' && event.kind !== 'Value')
      throw new Error(`Expected SingleClass, ObjectReference or nil, not ${event.kind}`);
    const last = decodeValue(event);
    return singles.reduceRight(
      (superclass, { name, version, entry }) => (entry.value = new CClass(name, version, superclass)),
      last instanceof CClass ? last : null,
    );
  }

  function decodeObject(): unknown {
    const entry: Shared = { type: 'object', value: null };
    table.push(entry);
    const share = <T>(value: T) => (entry.value = value);
    const objectClass = decodeValue(next());
    if (!(objectClass instanceof CClass))
      throw new Error(`Object class must be a CClass, not ${typeNameOf(objectClass)}`);

    const known = KNOWN_CLASSES.get(objectClass.name);
    if (!known) {
      const { contents } = share({ class: objectClass, contents: [] as TypedGroup[] });
      for (let event = next(); event.kind !== 'EndObject'; event = next()) contents.push(decodeGroup(event));
      return entry.value;
    }
    if (known.version !== undefined && known.version !== objectClass.version)
      throw new Error(`Unsupported version: ${objectClass.version}`);
    share(known.read({ fields, budget, share, decodeData }));
    expectEvent('EndObject');
    return entry.value;
  }

  function decodeValues(count: number, end: ReaderEvent['kind']): unknown[] {
    const values: unknown[] = [];
    while (values.length < count) values.push(decodeValue(next()));
    expectEvent(end);
    return values;
  }

  const decodeValue = (event: ReaderEvent): unknown =>
    budget.nested(() => {
      switch (event.kind) {
        case 'Value':
          return event.value;
        case 'ObjectReference':
          return lookUp(event);
        case 'CString':
          table.push({ type: 'C string', value: event.text });
          return event.text;
        case 'Atom':
        case 'Selector':
          return event.text;
        case 'SingleClass':
          return decodeClassChain(event);
        case 'BeginObject':
          return decodeObject();
        case 'ByteArray':
          return event.bytes;
        case 'BeginArray':
          return decodeValues(event.length, 'EndArray');
        case 'BeginStruct':
          return structValueOf(event.name, event.fields, decodeValues(event.fields.length, 'EndStruct'));
        default:
          throw new Error(`Unexpected event at beginning of untyped value: ${event.kind}`);
      }
    });

  function decodeGroup(event: ReaderEvent): TypedGroup {
    if (event.kind !== 'BeginTypedValues') throw new Error(`Expected BeginTypeValues, not ${event.kind}`);
    return new TypedGroup(event.encodings, decodeValues(event.encodings.length, 'EndTypedValues'));
  }

  return {
    nextGroup: () => decodeGroup(next()),
    remainingGroups: () => Array.from(events, decodeGroup),
  };
}
export type TypedstreamDecoder = ReturnType<typeof createTypedstreamDecoder>;
