import { skillKeyOf, skillTitleOf } from '../../../../foundation/model/bots/skillNames.ts';

interface Named {
  name: string;
}

interface Described extends Named {
  description: string;
}

export interface SkillDraft extends Described {
  body: string;
}

export interface SkillSlotInput<Draft> {
  /** Without them, the slot's `already` says what the Bot has. */
  botSkills?: readonly Named[];
  slot: { already: readonly string[]; skills: readonly Draft[]; suggestions: readonly Draft[] };
  /** Picked by the user. */
  staged: readonly Named[];
  /** The slot was used before, so its own choice no longer counts. */
  isTaken: boolean;
  locale: string;
}

export interface SkillEntry<Draft> extends Named {
  key: string;
  title: string;
  draft: Draft | null;
  position: number | null;
  description: string;
  onBot: boolean;
  checked: boolean;
}

const keysOf = (skills: readonly Named[]) => new Set(skills.map(({ name }) => skillKeyOf(name)));

/** Each skill once: the slot's choice, what the user or the Bot has beside it, then the suggestions. */
export function skillSlotEntriesOf<Draft extends Described>({
  slot,
  staged,
  isTaken,
  locale,
  ...given
}: SkillSlotInput<Draft>): SkillEntry<Draft>[] {
  const botSkills = given.botSkills ?? slot.already.map((name) => ({ name }));
  const drafts = [...slot.skills, ...slot.suggestions];
  const [onBotKeys, draftKeys, stagedKeys] = [keysOf(botSkills), keysOf(drafts), keysOf(staged)];

  const entryOf = ({ name }: Named, position: number | null): SkillEntry<Draft> => {
    const key = skillKeyOf(name);
    const draft = drafts[position ?? -1] ?? null;
    const isChosen = position !== null && position < slot.skills.length && !isTaken;
    const onBot = onBotKeys.has(key);
    const checked = onBot || isChosen || stagedKeys.has(key);
    const description = draft?.description.trim() ?? '';
    return {
      name: name.trim(),
      key,
      title: skillTitleOf(name, locale),
      draft,
      position,
      description,
      onBot,
      checked,
    };
  };
  const ofDrafts = drafts.map(entryOf);
  const suggested = ofDrafts.slice(slot.skills.length);
  const entries = [
    ...ofDrafts.slice(0, slot.skills.length),
    ...[...staged, ...botSkills]
      .map((skill) => entryOf(skill, null))
      .filter(({ key }) => !draftKeys.has(key)),
    ...suggested.filter(({ checked }) => checked),
    ...suggested,
  ];
  return entries.filter(
    ({ key }, index) => key !== '' && entries.findIndex((one) => one.key === key) === index,
  );
}
