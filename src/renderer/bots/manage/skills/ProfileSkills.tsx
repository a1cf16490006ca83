import type { SharedMemories } from '../../../../contracts/host/botReview.ts';
import { skillKeyOf, skillTitleOf } from '../../../../foundation/model/bots/skillNames.ts';
import { combineReads } from '../../../client/reads/combineReads.ts';
import type { ReadView } from '../../../client/reads/readView.tsx';
import { withoutFiles } from '../../../client/skills/fileSkills.ts';
import { useSkillLibrary } from '../../../client/skills/useSkillLibrary.ts';
import { InfoPaneRow } from '../../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { ListSection } from '../ListSection.tsx';
import { text } from '../messages.ts';

/** The Bot's skills, then those of the viewer that it lacks. */
export function ProfileSkills({ agentId, context }: { agentId: string; context: ReadView<SharedMemories> }) {
  const { say, locale } = useTexts();
  const skills = combineReads(context, useSkillLibrary(agentId).staleAs([]), ({ skills: carried }, own) => [
    // A team Bot's files are kept among its skills.
    ...withoutFiles(carried.map((skill) => ({ ...skill, body: skill.content ?? '' }))).map(
      ({ name, description }) => ({ key: `bot:${name}`, name, meta: description }),
    ),
    ...own
      .filter(({ name }) => !carried.some((skill) => skillKeyOf(skill.name) === skillKeyOf(name)))
      .map(({ id, name, description }) => ({
        key: `own:${id}`,
        name,
        meta: [say(text.ownSkill), description].filter(Boolean).join(' · '),
      })),
  ]);
  return (
    <ListSection
      heading={say(text.skills)}
      read={skills}
      emptyText={say(text.noSkills)}
      renderRow={({ key, name, meta }) => (
        <InfoPaneRow
          key={key}
          lead={<Icon name="book" />}
          title={skillTitleOf(name, locale) || say(text.untitled)}
          meta={meta}
        />
      )}
    />
  );
}
