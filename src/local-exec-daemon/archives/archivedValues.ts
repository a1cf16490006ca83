/** Apple counts time from 1 January 2001 UTC. */
export const APPLE_EPOCH_MS = Date.UTC(2001, 0, 1);
export const dateOfAppleSeconds = (seconds: number): Date => new Date(APPLE_EPOCH_MS + seconds * 1000);

/** Values that were written together. A group with one encoding is a typed value. */
export class TypedGroup {
  readonly encodings: readonly string[];
  readonly values: readonly unknown[];

  constructor(encodings: readonly string[], values: readonly unknown[]) {
    this.encodings = encodings;
    this.values = values;
  }
}

export class CClass {
  readonly name: string;
  readonly version: number;
  readonly superclass: CClass | null;

  constructor(name: string, version: number, superclass: CClass | null) {
    this.name = name;
    this.version = version;
    this.superclass = superclass;
  }
}

export interface TextRun {
  /** Start and length, in UTF-16 code units. */
  range: [number, number];
  attributes: ReadonlyMap<string, unknown>;
}

export class AttributedString {
  readonly string: string;
  readonly runs: readonly TextRun[];

  constructor(string: string, runs: readonly TextRun[]) {
    this.string = string;
    this.runs = runs;
  }
}

/** For error texts. */
export const typeNameOf = (value: unknown): string =>
  value == null ? 'nil' : (Object(value).constructor?.name ?? 'Object');
