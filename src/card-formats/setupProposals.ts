/** What the slots of a team's set-up hold. A field that can't be read counts as empty. */
import { isUnknownRecord } from '../foundation/validate/records.ts';
import type { SetupAnswer, SetupSlot } from './teamSharedSetup.ts';

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);
const textOf = (value: unknown) => (typeof value === 'string' ? value : '');
// Lists keep their positions, since answers and parallel lists go by them.
const textsOf = (value: unknown) => listOf(value).map(textOf);
const recordsOf = (value: unknown) => listOf(value).map((item) => (isUnknownRecord(item) ? item : {}));

const reasonsOf = ({ reasons }: SetupSlot): ReadonlyMap<string, string> =>
  new Map(
    Object.entries(isUnknownRecord(reasons) ? reasons : {}).map(([key, why]) => [key, textOf(why).trim()]),
  );

export const memoryProposalOf = (slot: SetupSlot) => ({
  toTeam: textsOf(slot.toTeam),
  themes: textsOf(slot.themes),
  titles: textsOf(slot.titles),
});

export const pluginProposalOf = (slot: SetupSlot | undefined) => ({
  plugins: textsOf(slot?.plugins),
  suggestions: textsOf(slot?.suggestions),
  reasons: slot ? reasonsOf(slot) : new Map<string, string>(),
});

export const secretProposalOf = (slot: SetupSlot) => ({
  secrets: textsOf(slot.secrets),
  reasons: reasonsOf(slot),
  /** The Bot couldn't tell which it needs. */
  fallback: slot.fallback === true,
});

export interface ProposedItem {
  name: string;
  description: string;
  /** The plugins that a routine needs. */
  plugins: string[];
}

const itemsOf = (value: unknown): ProposedItem[] =>
  recordsOf(value).map(({ name, description, plugins }) => ({
    name: textOf(name),
    description: textOf(description),
    plugins: textsOf(plugins),
  }));

export const skillProposalOf = (slot: SetupSlot) => ({
  skills: itemsOf(slot.skills),
  suggestions: itemsOf(slot.suggestions),
});

/**
 * Skills, files and routines are in a list that is named after their slot. Suggested skills follow the others, and
 * their positions go on from there.
 */
export function proposedItemsOf(slot: SetupSlot | undefined): ProposedItem[] {
  if (slot?.kind !== 'skills') return itemsOf(slot?.[slot.kind]);
  const { skills, suggestions } = skillProposalOf(slot);
  return [...skills, ...suggestions];
}

export const givenAnswerOf = ({ count, positions }: SetupSlot): SetupAnswer => ({
  count: typeof count === 'number' ? count : 0,
  positions: listOf(positions).filter((position) => typeof position === 'number'),
});
