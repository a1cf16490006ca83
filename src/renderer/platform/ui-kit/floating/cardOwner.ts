/** Knows which of many triggers has its card showing. */
export interface CardOwner {
  owns(triggerId: string): boolean;
  /** Null when the card closes. */
  pass(triggerId: string | null): void;
  /** What is to run once the present owner has lost the card. */
  afterLoss(run: (() => void) | undefined): void;
}

export function createCardOwner(): CardOwner {
  let owner: string | null = null;
  let onLoss: (() => void) | undefined;
  return {
    owns: (triggerId) => owner === triggerId,
    pass(triggerId) {
      if (triggerId === owner) return;
      const run = onLoss;
      owner = triggerId;
      onLoss = undefined;
      run?.();
    },
    afterLoss(run) {
      onLoss = run;
    },
  };
}
