import { SkillRow } from '../../bots/manage/skills/SkillRow.tsx';
import { canManageBot } from '../../client/team/teamBotRules.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { SetupBody, SetupHeader } from '../setup/dialogShell.tsx';
import { RowsFooter } from '../setup/RowsFooter.tsx';
import { SetupSection } from '../setup/SetupSection.tsx';
import { withoutFiles } from '../../client/skills/fileSkills.ts';
import { text } from './messages.ts';
import { type PaneProps, useBack } from './pane.ts';

export function AddedPane(props: PaneProps) {
  const { agent, access, go } = props;
  const say = useTranslate();
  const title = say(text.onBot, { botName: agent.name });
  return (
    <>
      <SetupHeader title={title} back={useBack(props)} />
      <SetupBody>
        {access.skills.row({
          value: (skills) => (
            <SetupSection
              label={title}
              rows={withoutFiles(skills).map((skill) => (
                <SkillRow
                  key={skill.name}
                  skill={skill}
                  onOpen={() => go({ kind: 'skill', name: skill.name })}
                />
              ))}
            />
          ),
        })}
      </SetupBody>
      {canManageBot(agent) && <RowsFooter label={say(text.addMore)} onAddMore={() => go({ kind: 'list' })} />}
    </>
  );
}
