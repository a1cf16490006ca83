/** Takes the time that stores spend on telling of a change. */
export interface StoreMeasures {
  readonly active: boolean;
  now(): number;
  record(measure: { startMs: number; durationMs: number; detail: { kind: 'publish'; store: string } }): void;
}
