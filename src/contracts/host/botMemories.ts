export interface MemoryFact {
  factId: string;
  text: string;
  learnedAtMs: number;
}

export interface MemoryPromotion {
  created: MemoryFact[];
  alreadyInTeam: MemoryFact[];
  /** Too personal to share. */
  keptPrivateCount: number;
}
