import { useState } from 'react';
import { shownValueOf } from '../../../client/reads/readView.tsx';
import { useKeyedStoreRead } from '../../../client/reads/useStoreRead.ts';
import { useSkillActions } from '../../../client/skills/useSkillActions.ts';
import type { OpenedSkill } from '../../../client/skills/workflows.ts';
import { useClient } from '../../../client/useClient.tsx';
import { InfoPaneEmptyCopy } from '../../../platform/app-kit/info-pane/emptyStates.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { ManagedSkill } from './ManagedSkill.tsx';
import { text } from './messages.ts';
import { DocumentStep, SheetStep, SkillSheet } from './sheetParts.tsx';
import { SkillEditor } from './SkillEditor.tsx';

const SKILLS = { name: 'workflows', copy: text.failed };

/** The skill that a pill or a chip leads to. One of the user's own can be changed here. */
export function OpenedSkillSheet({ agentId, skillId, label }: OpenedSkill) {
  const say = useTranslate();
  const { workflows } = useClient();
  const { update, remove } = useSkillActions();
  const [isEditing, setEditing] = useState(false);
  const read = useKeyedStoreRead(SKILLS, agentId, workflows).emptyAs([]);
  const skill = shownValueOf(read)?.find(({ id }) => id === skillId);
  const close = () => workflows.opened.set(null);
  const stopEditing = () => setEditing(false);

  function step() {
    const gone = <InfoPaneEmptyCopy>{say(text.gone)}</InfoPaneEmptyCopy>;
    if (!skill)
      return <SheetStep title={label}>{read.row({ value: () => gone, unavailable: gone })}</SheetStep>;
    if (skill.source !== 'user') return <DocumentStep skill={skill} />;
    if (isEditing)
      return (
        <SkillEditor
          skill={skill}
          save={(spec, from) => update(agentId, skillId, spec, from)}
          onSaved={stopEditing}
          onCancel={stopEditing}
        />
      );
    return (
      <ManagedSkill
        skill={skill}
        removalDetail={say(text.removeFromLibrary)}
        remove={() => remove(agentId, skillId).then(close)}
        onEdit={() => setEditing(true)}
      />
    );
  }
  return <SkillSheet onClose={close}>{step()}</SkillSheet>;
}
