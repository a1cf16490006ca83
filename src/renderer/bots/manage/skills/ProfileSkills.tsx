import { skillKeyOf, skillTitleOf } from '../../../../foundation/model/bots/skillNames.ts';
import { combineReads } from '../../../client/reads/combineReads.ts';
import { withoutFiles } from '../../../client/skills/fileSkills.ts';
import { useBotSkills, useSkillLibrary } from '../../../client/skills/useSkillLibrary.ts';
import { InfoPaneRow } from '../../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { ListSection } from '../ListSection.tsx';
import { text } from '../messages.ts';

/** The Bot's skills, then those of the viewer that it lacks. */
export function ProfileSkills({ agentId }: { agentId: string }) {
  const { say, locale } = useTexts();
  const skills = combineReads(useBotSkills(agentId), useSkillLibrary(agentId).staleAs([]), (carried, own) => [
    // A team Bot's files are kept among its skills.
    ...withoutFiles(carried).map(({ name, description }) => ({
      key: `bot:${name}`,
      name,
      meta: description,
    })),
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
