import { skillProposalOf } from '../../../../card-formats/setupProposals.ts';
import { positionsAnswerOf } from '../../../../card-formats/teamSharedSetup.ts';
import type { Skill } from '../../../../contracts/coordinator/skill.ts';
import { skillKeyOf, skillTitleOf } from '../../../../foundation/model/bots/skillNames.ts';
import { useSkillLibrary } from '../../../client/skills/useSkillLibrary.ts';
import { useClient } from '../../../client/useClient.tsx';
import { captureError } from '../../../platform/errorReports.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { skillSlotEntriesOf } from '../../manage/skills/slotEntries.ts';
import { text } from '../messages.ts';
import { SlotActions } from '../SlotFrame.tsx';
import { SlotRead } from '../SlotRead.tsx';
import { TickList, TickRow } from '../TickRow.tsx';
import type { SlotCard } from '../useSlotCard.ts';
import { applySkills, type SkillFailure } from './applySkills.ts';

type Skills = readonly Skill[];

export function SkillsBody({ card }: { card: SlotCard }) {
  const { snapshotsFor, refresh } = useClient().workflows.botSkills;
  // Without the library the Bot's own skills can still be taken away, and the step be skipped.
  const library = useSkillLibrary(card.agentId).staleAs([]);
  return (
    <SlotRead card={card} snapshots={snapshotsFor(card.agentId)} refresh={() => refresh(card.agentId)}>
      {(installed = []) =>
        library.row({ value: (own) => <SkillChoice card={card} installed={installed} library={own} /> })
      }
    </SlotRead>
  );
}

const failureTextOf = ({ action, reason }: SkillFailure) => {
  if (reason === 'missing') return text.skillMissing;
  return action === 'add' ? text.skillNotAdded : text.skillNotRemoved;
};

function SkillChoice({ card, installed, library }: { card: SlotCard; installed: Skills; library: Skills }) {
  const { say, locale } = useTexts();
  const { botSkills } = useClient().workflows;
  const { agentId } = card;
  const proposal = skillProposalOf(card.slot);
  const entries = skillSlotEntriesOf({
    botSkills: installed,
    slot: { already: [], ...proposal },
    // Otherwise a tick would move its row.
    staged: [],
    isTaken: !card.isCurrent,
    locale,
  });
  const rows = entries.flatMap(({ key, name: title, position, checked }) => {
    // The Bot's other skills may exist nowhere else, so a tick mustn't remove them.
    if (position === null) return [];
    const isThis = ({ name }: Skill) => skillKeyOf(name) === key;
    const onBot = installed.find(isThis);
    const isWanted = card.isTicked(key, checked);
    // Names that differ only in their punctuation mean one skill. The one with the shown name comes first.
    const source = library.find(({ name }) => name === title) ?? library.find(isThis);
    // The user's own words, not the Bot's: they say what would be shared.
    const description = (source ?? onBot)?.description;
    return { key, position, title, description, installedName: onBot?.name ?? null, isWanted, source };
  });

  const apply = () =>
    card.run('team-carry-over', async () => {
      const { positions, failures } = await applySkills(rows, {
        add: ({ name, description, body: content }) => botSkills.add({ agentId, name, description, content }),
        remove: (name) => botSkills.remove({ agentId, name }),
        report: (error) => captureError(error, { area: 'team-carry-over' }),
      });
      const total = proposal.skills.length + proposal.suggestions.length;
      if (failures.length === 0) return card.finish(positionsAnswerOf(positions, total));
      card.change({
        problems: failures.map((failure) => say(failureTextOf(failure), { name: failure.name })),
      });
    });

  const count = rows.filter(({ isWanted, installedName }) => isWanted && installedName === null).length;
  return (
    <>
      <TickList>
        {rows.map(({ key, title, description, installedName, isWanted }) => (
          <TickRow
            key={key}
            title={skillTitleOf(title, locale)}
            detail={description}
            isTicked={isWanted}
            isDone={installedName !== null}
            isDisabled={card.isLocked}
            onTick={(isTicked) => card.tick([key], isTicked)}
          />
        ))}
      </TickList>
      <SlotActions
        card={card}
        apply={{ count, run: apply }}
        carriedCount={rows.filter(({ installedName }) => installedName !== null).length}
      />
    </>
  );
}
