import type { MemoryPromotion } from '../../../../contracts/host/botMemories.ts';

const BATCH_SIZE = 5;

export interface MemoryProgress {
  promoted?: MemoryPromotion;
  savedKeys?: readonly string[];
}

export const promotedCountOf = ({ promoted }: MemoryProgress): number =>
  promoted ? promoted.created.length + promoted.alreadyInTeam.length : 0;

/** Each batch is noted before the next leaves, so after a failure only the rest is sent. Rejects with that failure. */
export async function saveMemories(
  factIds: readonly string[],
  before: MemoryProgress,
  deps: { promote(factIds: string[]): Promise<MemoryPromotion>; note(progress: MemoryProgress): void },
): Promise<MemoryProgress> {
  let { promoted, savedKeys = [] } = before;
  const unsaved = factIds.filter((id) => !savedKeys.includes(id));
  for (let from = 0; from < unsaved.length; from += BATCH_SIZE) {
    const batch = unsaved.slice(from, from + BATCH_SIZE);
    const part = await deps.promote(batch);
    promoted = {
      created: [...(promoted?.created ?? []), ...part.created],
      alreadyInTeam: [...(promoted?.alreadyInTeam ?? []), ...part.alreadyInTeam],
      keptPrivateCount: (promoted?.keptPrivateCount ?? 0) + part.keptPrivateCount,
    };
    savedKeys = [...savedKeys, ...batch];
    deps.note({ promoted, savedKeys });
  }
  return { promoted, savedKeys };
}
