/** Measures how long stores take to tell of a change. */
export interface StoreMeasures {
  readonly active: boolean;
  now(): number;
  record(measure: { startMs: number; durationMs: number; detail: { kind: 'publish'; store: string } }): void;
}
