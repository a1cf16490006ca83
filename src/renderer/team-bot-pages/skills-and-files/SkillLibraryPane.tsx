import type { Skill } from '../../../contracts/coordinator/skill.ts';
import { skillBodyOf } from '../../../foundation/model/bots/skillFrontMatter.ts';
import { skillKeyOf, skillTitleOf } from '../../../foundation/model/bots/skillNames.ts';
import { useSkillLibrary } from '../../client/skills/useSkillLibrary.ts';
import { canManageBot } from '../../client/team/teamBotRules.ts';
import { InfoPaneRow } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { SetupBody, SetupHeader } from '../setup/dialogShell.tsx';
import { SetupAddToggle } from '../setup/SetupAddToggle.tsx';
import { SetupSection } from '../setup/SetupSection.tsx';
import { UploadControl } from '../setup/UploadControl.tsx';
import { WriteFailureNotice } from '../setup/WriteFailureNotice.tsx';
import { withoutFiles } from '../../client/skills/fileSkills.ts';
import { text } from './messages.ts';
import { useAskToRemove } from '../setup/useAskToRemove.ts';
import { newSkillOf, type PaneProps, report, uploadTargetOf } from './pane.ts';

/** The user's own skills, to be added to the Bot or taken out of it. */
export function SkillLibraryPane(props: PaneProps) {
  const { agent, access, go } = props;
  const { say, locale } = useTexts();
  const library = useSkillLibrary(agent.id);
  const canManage = canManageBot(agent);
  const isHeld = access.isPending || !access.known;
  const skills = withoutFiles(access.known ?? []);
  const names = { botName: agent.name };
  const askToRemove = useAskToRemove(agent, text);
  /** The Bot's skill of that name may be somebody else's, or have been changed since. Then there is no other copy. */
  const remove = async (onBot: Skill, own: Skill, title: string) => {
    const isSame = skillBodyOf(onBot.body).trim() === skillBodyOf(own.body).trim();
    if (isSame || (await askToRemove(title))) await access.removeSkill(onBot.name);
  };
  return (
    <>
      <SetupHeader title={say(text.skills)} description={say(text.skillsLead, names)} />
      <SetupBody>
        <SetupSection
          label={say(text.onBot, names)}
          rows={[
            <InfoPaneRow
              key="added"
              lead={<Icon name="book" />}
              title={say(text.onBot, names)}
              meta={access.known && say(text.onBotCount, { count: skills.length })}
              end="chevron"
              paneKey="added"
              isDisabled={skills.length === 0}
              onOpen={() => go({ kind: 'added' })}
            />,
          ]}
        />
        {canManage && <UploadControl target={uploadTargetOf(props)} disabled={isHeld} />}
        {canManage &&
          library.row({
            value: (candidates) => (
              <SetupSection
                title={say(text.library)}
                emptyLabel={say(text.libraryEmpty)}
                rows={candidates.map((skill) => {
                  const match = access.known?.find((one) => skillKeyOf(one.name) === skillKeyOf(skill.name));
                  const title = skillTitleOf(skill.name, locale);
                  return (
                    <InfoPaneRow
                      key={skill.id}
                      lead={<Icon name="book" />}
                      title={title}
                      meta={skill.description}
                      paneKey={`candidate:${skill.id}`}
                      onOpen={() => go({ kind: 'candidate', skillId: skill.id })}
                      trailing={
                        <SetupAddToggle
                          title={title}
                          addedLabel={say(text.added)}
                          isAdded={match !== undefined}
                          isDisabled={isHeld}
                          onChange={() =>
                            report(
                              match ? remove(match, skill, title) : access.addSkills([newSkillOf(skill)]),
                            )
                          }
                        />
                      }
                    />
                  );
                })}
              />
            ),
          })}
        <WriteFailureNotice failure={access.writeFailed} />
      </SetupBody>
    </>
  );
}
