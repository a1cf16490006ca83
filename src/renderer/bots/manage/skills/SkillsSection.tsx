import { useState } from 'react';
import type { Skill } from '../../../../contracts/coordinator/skill.ts';
import { unreachable } from '../../../../foundation/errors/unreachable.ts';
import { skillKeyOf } from '../../../../foundation/model/bots/skillNames.ts';
import { shownValueOf } from '../../../client/reads/readView.tsx';
import { useAgentRow } from '../../../client/roster/useAgentRow.ts';
import { withoutFiles } from '../../../client/skills/fileSkills.ts';
import { useSkillActions } from '../../../client/skills/useSkillActions.ts';
import { useBotSkills, useSkillLibrary } from '../../../client/skills/useSkillLibrary.ts';
import { isTeamBotSurface } from '../../../client/team/teamBotRules.ts';
import { useClient } from '../../../client/useClient.tsx';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { ListSection } from '../ListSection.tsx';
import { CandidateStep, CandidatesStep, ImportStep } from './addSteps.tsx';
import { ManagedSkill } from './ManagedSkill.tsx';
import { text } from './messages.ts';
import { SkillSheet } from './sheetParts.tsx';
import { SkillEditor } from './SkillEditor.tsx';
import { SkillRow } from './SkillRow.tsx';
import { type ResolvedSkillsView, resolveSkillsView, type SkillsView } from './skillViews.ts';
import type { SkillDraft } from './slotEntries.ts';

interface SkillsSectionProps {
  agentId: string;
  /** Keys of the skills that the Bot wrote itself. */
  selfWritten?: ReadonlySet<string>;
}

const NONE: ReadonlySet<string> = new Set();

/** The skills that a Bot carries for all its users. */
export function SkillsSection({ agentId, selfWritten = NONE }: SkillsSectionProps) {
  const say = useTranslate();
  const { warmUserSkills } = useSkillActions();
  const read = useBotSkills(agentId);
  const library = useSkillLibrary(agentId);
  const [view, setView] = useState<SkillsView | null>(null);
  const onBot = shownValueOf(read) ?? [];
  // A team Bot's files have a list of their own. A private Bot's stay among its skills, or they would be out of reach.
  const hasFilesApart = isTeamBotSurface(useAgentRow(agentId));
  const resolved = view && resolveSkillsView(view, onBot, shownValueOf(library) ?? []);
  if (view && !resolved) setView(null);

  const openCandidates = () => {
    warmUserSkills();
    setView({ kind: 'list' });
  };
  return (
    <>
      <ListSection
        heading={say(text.skills)}
        action={
          <Button
            size="sm"
            variant="secondary"
            leadingIcon="plus"
            aria-label={say(text.addSkill)}
            onClick={openCandidates}
          >
            {say(text.add)}
          </Button>
        }
        read={read.map((skills) => (hasFilesApart ? withoutFiles(skills) : skills))}
        emptyText={say(text.noSkills)}
        renderRow={(skill) => (
          <SkillRow
            key={skill.name}
            skill={skill}
            onOpen={() => setView({ kind: 'skill', name: skill.name })}
            accessory={
              selfWritten.has(skillKeyOf(skill.name)) && (
                <KitText level="label" color="tertiary">
                  {say(text.selfWritten)}
                </KitText>
              )
            }
          />
        )}
      />
      {resolved && (
        <SkillSheet onClose={() => setView(null)}>
          <Step {...{ agentId, onBot }} view={resolved} go={setView} />
        </SkillSheet>
      )}
    </>
  );
}

function Step(props: {
  agentId: string;
  onBot: readonly Skill[];
  view: ResolvedSkillsView;
  go(view: SkillsView): void;
}) {
  const { agentId, onBot, view, go } = props;
  const say = useTranslate();
  const { botSkills } = useClient().workflows;
  const library = useSkillLibrary(agentId);
  const changeOf = ({ name, description, body }: SkillDraft) => ({
    agentId,
    name,
    description,
    content: body,
  });
  const add = (draft: SkillDraft) => botSkills.add(changeOf(draft));
  switch (view.kind) {
    case 'list':
      return <CandidatesStep {...{ library, onBot, go }} />;
    case 'candidate':
      return <CandidateStep skill={view.skill} {...{ onBot, add, go }} />;
    case 'import':
      return <ImportStep drafts={view.drafts} skipped={view.skipped} {...{ onBot, add, go }} />;
    case 'write':
      return (
        <SkillEditor
          skill={null}
          save={add}
          onSaved={() => go({ kind: 'added' })}
          onCancel={() => go({ kind: 'list' })}
        />
      );
    case 'edit': {
      const { skill } = view;
      const show = ({ name }: SkillDraft) => go({ kind: 'skill', name });
      const save = ({ name, description, body: content }: SkillDraft, from: Skill) =>
        botSkills.update(agentId, from, { name, description, content });
      return <SkillEditor skill={skill} save={save} onSaved={show} onCancel={() => show(skill)} />;
    }
    case 'skill': {
      const { name } = view.skill;
      return (
        <ManagedSkill
          skill={view.skill}
          removalDetail={say(text.removeFromBot)}
          remove={() => botSkills.remove({ agentId, name })}
          makePrivate={() => botSkills.makePrivate({ agentId, name })}
          onEdit={() => go({ kind: 'edit', name })}
        />
      );
    }
    default:
      return unreachable(view);
  }
}
