import { attemptSync } from '../../foundation/attemptSync.ts';
import { TypedGroup } from './archivedValues.ts';
import { DecodeBudget } from './decodeBudget.ts';
import { KeyedReader } from './keyedReader.ts';
import type { FieldDecoder } from './knownClasses.ts';
import { createTypedstreamDecoder, type TypedstreamDecoder } from './typedstreamDecoder.ts';
import { NotTypedstreamError, TypedstreamReader } from './typedstreamReader.ts';
import { allEncodingsMatch } from './typeEncodings.ts';

/** Whether data among a string's attributes is opened as an archive of its own. */
export type BinaryDecoding = 'none' | 'all';

const ungrouped = (root: unknown) =>
  root instanceof TypedGroup && root.values.length === 1 ? root.values[0] : root;

/** Decodes a typedstream, or else a binary property list. */
export class Unarchiver implements FieldDecoder {
  readonly #source: TypedstreamDecoder | KeyedReader;

  static open(bytes: Uint8Array, mode: BinaryDecoding = 'all'): Unarchiver {
    return new Unarchiver(bytes, mode, new DecodeBudget(bytes.length));
  }

  private constructor(bytes: Uint8Array, mode: BinaryDecoding, budget: DecodeBudget) {
    const decodeData = (data: Uint8Array) => {
      budget.spendOnBytes(data.length);
      const roots = attemptSync(() => budget.nested(() => new Unarchiver(data, mode, budget).decodeAll()));
      if (!roots.ok || roots.value.length === 0) return data;
      return roots.value.length === 1 ? ungrouped(roots.value[0]) : roots.value.map(ungrouped);
    };
    const reader = attemptSync(() => new TypedstreamReader(bytes));
    if (!reader.ok && !(reader.error instanceof NotTypedstreamError)) throw reader.error;
    this.#source = reader.ok
      ? createTypedstreamDecoder(reader.value, {
          budget,
          fields: this,
          decodeData: mode === 'all' ? decodeData : (data) => data,
        })
      : new KeyedReader(bytes, budget, decodeData);
  }

  decodeAll(): unknown[] {
    return this.#source instanceof KeyedReader ? this.#source.read() : this.#source.remainingGroups();
  }

  decodeSingleRoot(): unknown {
    const roots = this.decodeAll();
    if (roots.length === 0) throw new Error('Archive contains no values');
    if (roots.length > 1)
      throw new Error(`Archive contains ${roots.length} root values (expected exactly one root value)`);
    const root = ungrouped(roots[0]);
    if (root instanceof TypedGroup)
      throw new Error(
        `Archive's root value is a group of ${root.values.length} values (expected exactly one root value)`,
      );
    return root;
  }

  decodeTypedValues(): TypedGroup {
    if (this.#source instanceof KeyedReader) throw new Error('Operation not supported for datatype bplist');
    return this.#source.nextGroup();
  }

  decodeValuesOfTypes(expected: readonly string[]): readonly unknown[] {
    if (expected.length === 0) throw new Error('Expected at least one type encoding');
    const { encodings, values } = this.decodeTypedValues();
    if (!allEncodingsMatch(encodings, expected))
      throw new Error(
        `Expected type encodings ${expected.join('')}, but got type encodings ${encodings.join('')} in stream`,
      );
    return values;
  }

  decodeValueOfType(encoding: string): unknown {
    return this.decodeValuesOfTypes([encoding])[0];
  }

  decodeArray(element: string, length: number): unknown {
    return this.decodeValueOfType(`[${length}${element}]`);
  }

  decodeDataObject(): Uint8Array {
    const length = Number(this.decodeValueOfType('i'));
    if (length < 0) throw new Error(`Data object length cannot be negative: ${length}`);
    const bytes = this.decodeArray('c', length);
    if (!(bytes instanceof Uint8Array)) throw new Error('Expected ByteArray');
    return bytes;
  }
}
