import type { MemoryFact } from '../../../contracts/host/botMemories.ts';
import { dateText } from '../../platform/messages/dateTexts.ts';

export interface MemoryGroup {
  key: string;
  entries: { key: string; text: string; date: string }[];
}

/** The newest first, month by month. Those without a date come last. */
export function memoryGroupsOf(
  memories: readonly MemoryFact[],
  { locale, undated }: { locale: string; undated: string },
): MemoryGroup[] {
  const dateOf = ({ learnedAtMs }: MemoryFact, form: 'date' | 'month') =>
    learnedAtMs > 0 ? dateText(learnedAtMs, form, locale) : undated;
  const newestFirst = memories.toSorted((one, other) => other.learnedAtMs - one.learnedAtMs);
  return [...Map.groupBy(newestFirst, (fact) => dateOf(fact, 'month'))].map(([key, facts]) => ({
    key,
    entries: facts.map((fact) => ({ key: fact.factId, text: fact.text, date: dateOf(fact, 'date') })),
  }));
}
