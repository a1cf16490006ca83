import { groupMemoriesByTheme } from '../../../../card-formats/memoryGroups.ts';
import { memoryProposalOf } from '../../../../card-formats/setupProposals.ts';
import type { SetupSlot } from '../../../../card-formats/teamSharedSetup.ts';
import type { MemoryFact } from '../../../../contracts/host/botMemories.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { listStylesOf } from '../../../../foundation/model/bots/listStyles.ts';
import { text } from '../messages.ts';

export interface FactRow {
  factId: string;
  title: string;
  /** The whole fact, where the title doesn't say it. */
  detail?: string;
  isTeam: boolean;
}

export interface MemoryGroupRow {
  name: string;
  facts: FactRow[];
}

const oneLine = (words: string) => words.replace(/\s+/g, ' ').trim();

/** Only what the Bot has proposed and still remembers. */
export function memoryGroupRowsOf(
  slot: SetupSlot,
  facts: readonly MemoryFact[],
  isTeam: (factId: string) => boolean,
): MemoryGroupRow[] {
  const proposal = memoryProposalOf(slot);
  const proposed = proposal.toTeam.map(oneLine);
  return groupMemoriesByTheme(proposal, facts).map(({ name, memories }) => ({
    name,
    facts: memories.map(({ factId, text: fact }) => {
      const title = proposal.titles[proposed.indexOf(oneLine(fact))] || oneLine(fact);
      return { factId, title, ...(oneLine(fact) !== title && { detail: fact }), isTeam: isTeam(factId) };
    }),
  }));
}

export function memoryGroupDetailOf({ say, locale }: Texts, { facts }: MemoryGroupRow): string {
  const list = listStylesOf(locale).secondary.join(facts.map(({ title }) => title));
  const [teamCount, total] = [facts.filter(({ isTeam }) => isTeam).length, facts.length];
  return teamCount > 0 && teamCount < total
    ? say(text.sharingSome, { teamCount, total, list })
    : say(text.facts, { 0: total, list });
}
