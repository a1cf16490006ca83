import { skillTitleOf } from '../../../../foundation/model/bots/skillNames.ts';
import { useSingleFlightSave } from '../../../client/actions/useSingleFlightSave.ts';
import { useAlert } from '../../../client/notices/useAlert.ts';
import { KitDialogAction, KitDialogActionsSpacer } from '../../../platform/app-kit/dialog/actions.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import { DocumentStep } from './sheetParts.tsx';
import type { SkillDraft } from './slotEntries.ts';

interface ManagedSkillProps {
  skill: SkillDraft;
  /** Says who loses the skill. */
  removalDetail: string;
  remove(): Promise<void>;
  makePrivate?(): Promise<void>;
  onEdit(): void;
}

/** A skill that the viewer may change. */
export function ManagedSkill({ skill, removalDetail, remove, makePrivate, onEdit }: ManagedSkillProps) {
  const { say, locale } = useTexts();
  const alerts = useAlert();
  const { run, error, isSaving } = useSingleFlightSave();
  async function askToRemove() {
    const isWanted = await alerts.raise({
      kind: 'confirm',
      title: say(text.removeTitle, { name: skillTitleOf(skill.name, locale) }),
      description: removalDetail,
      confirmLabel: say(text.remove),
      destructive: true,
    });
    if (isWanted) await run(remove, say(text.saveFailed));
  }
  const actions = (
    <>
      <KitDialogAction variant="ghost" destructive disabled={isSaving} onClick={() => void askToRemove()}>
        {say(text.remove)}
      </KitDialogAction>
      <KitDialogActionsSpacer />
      {makePrivate && (
        <KitDialogAction disabled={isSaving} onClick={() => void run(makePrivate, say(text.saveFailed))}>
          {say(text.makePrivate)}
        </KitDialogAction>
      )}
      <KitDialogAction variant="primary" disabled={isSaving} onClick={onEdit}>
        {say(text.edit)}
      </KitDialogAction>
    </>
  );
  return <DocumentStep {...{ skill, error, actions }} />;
}
