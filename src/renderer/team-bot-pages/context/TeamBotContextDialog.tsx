import { useEffect, useState } from 'react';
import type { Skill } from '../../../contracts/coordinator/skill.ts';
import { skillBodyOf } from '../../../foundation/model/bots/skillFrontMatter.ts';
import { skillKeyOf, skillTitleOf } from '../../../foundation/model/bots/skillNames.ts';
import { KindIcon } from '../../bots/manage/files/fileRows.tsx';
import { SkillEditor } from '../../bots/manage/skills/SkillEditor.tsx';
import { useAlert } from '../../client/notices/useAlert.ts';
import { shownValueOf } from '../../client/reads/readView.tsx';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { type TeamBotContextAccess, useTeamBotAccess } from '../../client/sharing/useTeamBotAccess.ts';
import { useSkillActions } from '../../client/skills/useSkillActions.ts';
import { useSkillLibrary } from '../../client/skills/useSkillLibrary.ts';
import { canManageBot } from '../../client/team/teamBotTests.ts';
import { KitDialogAction, KitDialogActionsSpacer } from '../../platform/app-kit/dialog/actions.tsx';
import { InfoPaneRow } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { captureError } from '../../platform/errorReports.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { formatByteSize } from '../../platform/text/formatByteSize.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { SetupActions, SetupBody, SetupDialog, SetupHeader } from '../setup/dialogShell.tsx';
import { SetupAddToggle } from '../setup/SetupAddToggle.tsx';
import { SetupSection } from '../setup/SetupSection.tsx';
import { UploadControl } from '../setup/UploadControl.tsx';
import { WriteFailureNotice } from '../setup/WriteFailureNotice.tsx';
import {
  type ContextSurface,
  fileNameOf,
  type ResolvedContextView,
  resolveContextView,
  type TeamBotContextView,
  viewBefore,
} from './contextView.ts';
import './context.css';
import { text } from './messages.ts';

interface PaneProps {
  agent: AgentRow;
  access: TeamBotContextAccess;
  view: ResolvedContextView;
  surface: ContextSurface;
  go(view: TeamBotContextView): void;
}

const newSkillOf = ({ name, description, body }: Skill) => ({ name, description, content: body });

/** The skills or the files that a team Bot carries for all who use it. */
export function TeamBotContextDialog(props: { agent: AgentRow; surface: ContextSurface; onClose(): void }) {
  const { agent, surface, onClose } = props;
  const { contextAccess: access } = useTeamBotAccess(agent.id);
  const { warmUserSkills } = useSkillActions();
  const library = shownValueOf(useSkillLibrary(agent.id)) ?? [];
  const [chosen, setChosen] = useState<TeamBotContextView>({ kind: 'list' });
  useEffect(() => {
    if (surface === 'skills') warmUserSkills();
  }, [surface, warmUserSkills]);
  const view = resolveContextView(chosen, { surface, onBot: access.known ?? [], library });
  const pane = { agent, access, view, surface, go: setChosen };
  return (
    <SetupDialog onClose={onClose}>
      <Pane {...pane} />
    </SetupDialog>
  );
}

function Pane(props: PaneProps) {
  const { agent, access, view, surface, go } = props;
  switch (view.kind) {
    case 'list':
      return surface === 'files' ? <FilesPane {...props} /> : <LibraryPane {...props} />;
    case 'added':
      return <AddedPane {...props} />;
    case 'edit': {
      const { skill } = view;
      const showIt = () => go({ kind: 'skill', name: skill.name });
      return (
        <SkillEditor
          skill={skill}
          isNameFixed
          save={({ description, body }, from) => access.updateSkill(from, { description, content: body })}
          onSaved={showIt}
          onCancel={showIt}
        />
      );
    }
    default:
      return <SkillPane {...props} agent={agent} skill={view.skill} />;
  }
}

function useBack({ agent, view, surface, go }: PaneProps) {
  const { say } = useTexts();
  const before = viewBefore(view, surface);
  if (!before) return null;
  const label = before.kind === 'added' ? text.onBot : text[surface];
  return { label: say(label, { botName: agent.name }), onBack: () => go(before) };
}

function useUploadTarget(access: TeamBotContextAccess) {
  return {
    readListing: async () => access.known?.map(({ name }) => name),
    addSkills: access.addSkills,
  };
}

const report = (write: Promise<unknown>) =>
  void write.catch((error: unknown) => captureError(error, { area: 'bot-skills', level: 'warning' }));

/** Asks before everybody who uses the Bot loses a skill or a file. */
function useAskToRemove({ name: botName }: AgentRow): (name: string) => Promise<boolean> {
  const { say } = useTexts();
  const alerts = useAlert();
  return (name) =>
    alerts.raise({
      kind: 'confirm',
      title: say(text.removeTitle, { name }),
      description: say(text.removeDetail, { botName }),
      confirmLabel: say(text.remove),
      destructive: true,
    });
}

/** The user's own skills, to be added to the Bot or taken out of it. */
function LibraryPane(props: PaneProps) {
  const { agent, access, go } = props;
  const { say, locale } = useTexts();
  const library = useSkillLibrary(agent.id);
  const target = useUploadTarget(access);
  const canManage = canManageBot(agent);
  const isHeld = access.isPending || !access.known;
  const skills = access.known?.filter((skill) => fileNameOf(skill) === '') ?? [];
  const names = { botName: agent.name };
  const askToRemove = useAskToRemove(agent);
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
        {canManage && <UploadControl target={target} disabled={isHeld} />}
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

function AddedPane(props: PaneProps) {
  const { agent, access, go } = props;
  const { say, locale } = useTexts();
  const title = say(text.onBot, { botName: agent.name });
  return (
    <>
      <SetupHeader title={title} back={useBack(props)} />
      <SetupBody>
        {access.skills.row({
          value: (skills) => (
            <SetupSection
              label={title}
              rows={skills
                .filter((skill) => fileNameOf(skill) === '')
                .map(({ name, description }) => (
                  <InfoPaneRow
                    key={name}
                    lead={<Icon name="book" />}
                    title={skillTitleOf(name, locale)}
                    meta={description}
                    end="chevron"
                    paneKey={`skill:${name}`}
                    onOpen={() => go({ kind: 'skill', name })}
                  />
                ))}
            />
          ),
        })}
      </SetupBody>
    </>
  );
}

function FilesPane({ agent, access, go }: PaneProps) {
  const { say, locale } = useTexts();
  const target = useUploadTarget(access);
  return (
    <>
      <SetupHeader title={say(text.files)} description={say(text.filesLead, { botName: agent.name })} />
      <SetupBody>
        {canManageBot(agent) && (
          <UploadControl target={target} disabled={access.isPending || !access.known} />
        )}
        {access.skills.row({
          value(skills) {
            const files = skills.filter((skill) => fileNameOf(skill) !== '');
            return (
              <SetupSection
                title={files.length > 0 ? say(text.fileCount, { count: files.length }) : say(text.files)}
                emptyLabel={say(text.noFiles)}
                rows={files.map((file) => (
                  <InfoPaneRow
                    key={file.name}
                    lead={<KindIcon name={fileNameOf(file)} />}
                    title={fileNameOf(file)}
                    wrap="title-and-meta"
                    accessory={
                      <KitText level="label" color="tertiary" numeric>
                        {formatByteSize(new Blob([skillBodyOf(file.body)]).size, locale)}
                      </KitText>
                    }
                    paneKey={`skill:${file.name}`}
                    onOpen={() => go({ kind: 'skill', name: file.name })}
                  />
                ))}
              />
            );
          },
        })}
      </SetupBody>
    </>
  );
}

/** One skill or file, as it is stored. */
function SkillPane(props: PaneProps & { skill: Skill }) {
  const { agent, access, view, go, skill } = props;
  const { say, locale } = useTexts();
  const askToRemove = useAskToRemove(agent);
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
