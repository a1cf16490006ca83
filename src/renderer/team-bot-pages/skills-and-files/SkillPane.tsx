import type { Skill } from '../../../contracts/coordinator/skill.ts';
import { skillBodyOf } from '../../../foundation/model/bots/skillFrontMatter.ts';
import { skillKeyOf, skillTitleOf } from '../../../foundation/model/bots/skillNames.ts';
import { canManageBot } from '../../client/team/teamBotRules.ts';
import { KitDialogAction, KitDialogActionsSpacer } from '../../platform/app-kit/dialog/actions.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { SetupActions, SetupBody, SetupHeader } from '../setup/dialogShell.tsx';
import { WriteFailureNotice } from '../setup/WriteFailureNotice.tsx';
import { fileNameOf } from '../../client/skills/fileSkills.ts';
import { text } from './messages.ts';
import { useAskToRemove } from '../setup/useAskToRemove.ts';
import { newSkillOf, type PaneProps, report, useBack } from './pane.ts';
import './context.css';

/** One skill or file, as it is stored. */
export function SkillPane(props: PaneProps & { skill: Skill }) {
  const { agent, access, view, go, skill } = props;
  const { say, locale } = useTexts();
  const askToRemove = useAskToRemove(agent, text);
  const names = { botName: agent.name };
  const title = fileNameOf(skill) || skillTitleOf(skill.name, locale);
  const isOnBot = access.known?.some((one) => skillKeyOf(one.name) === skillKeyOf(skill.name)) === true;

  const remove = async () => {
    if (await askToRemove(title)) await access.removeSkill(skill.name);
  };
  return (
    <>
      <SetupHeader title={title} description={skill.description} back={useBack(props)} />
      <SetupBody>
        <pre className="tamb-context-text" dir="auto">
          {skillBodyOf(skill.body)}
        </pre>
        <WriteFailureNotice failure={access.writeFailed} />
      </SetupBody>
      {canManageBot(agent) && (
        <SetupActions>
          {view.kind === 'candidate' ? (
            <KitDialogAction
              variant="primary"
              disabled={isOnBot || !access.known}
              isPending={access.isPending}
              onClick={() => report(access.addSkills([newSkillOf(skill)]))}
            >
              {say(isOnBot ? text.added : text.add, names)}
            </KitDialogAction>
          ) : (
            <>
              <KitDialogAction
                variant="ghost"
                destructive
                disabled={access.isPending}
                onClick={() => report(remove())}
              >
                {say(text.remove)}
              </KitDialogAction>
              <KitDialogActionsSpacer />
              <KitDialogAction variant="primary" onClick={() => go({ kind: 'edit', name: skill.name })}>
                {say(text.edit)}
              </KitDialogAction>
            </>
          )}
        </SetupActions>
      )}
    </>
  );
}
