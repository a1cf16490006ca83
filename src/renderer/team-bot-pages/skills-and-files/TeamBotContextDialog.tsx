import { useEffect, useState } from 'react';
import { SkillEditor } from '../../bots/manage/skills/SkillEditor.tsx';
import { shownValueOf } from '../../client/reads/readView.tsx';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useTeamBotAccess } from '../../client/sharing/useTeamBotAccess.ts';
import { fileNameOf } from '../../client/skills/fileSkills.ts';
import { useSkillActions } from '../../client/skills/useSkillActions.ts';
import { useSkillLibrary } from '../../client/skills/useSkillLibrary.ts';
import { SetupDialog } from '../setup/dialogShell.tsx';
import { AddedPane } from './AddedPane.tsx';
import { type ContextSurface, resolveContextView, type TeamBotContextView } from './contextView.ts';
import { FilesPane } from './FilesPane.tsx';
import { SkillLibraryPane } from './SkillLibraryPane.tsx';
import type { PaneProps } from './pane.ts';
import { SkillPane } from './SkillPane.tsx';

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
      return surface === 'files' ? <FilesPane {...props} /> : <SkillLibraryPane {...props} />;
    case 'added':
      return <AddedPane {...props} />;
    case 'edit': {
      const { skill } = view;
      const show = ({ name }: { name: string }) => go({ kind: 'skill', name });
      return (
        <SkillEditor
          skill={skill}
          fileName={fileNameOf(skill)}
          save={({ name, description, body: content }, from) =>
            access.updateSkill(from, { name, description, content })
          }
          onSaved={show}
          onCancel={() => show(skill)}
        />
      );
    }
    default:
      return <SkillPane {...props} agent={agent} skill={view.skill} />;
  }
}
