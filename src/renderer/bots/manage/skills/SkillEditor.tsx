import { use, useEffect, useState } from 'react';
import {
  setSkillFrontMatterName,
  skillBodyOf,
  withSkillBody,
} from '../../../../foundation/model/bots/skillFrontMatter.ts';
import { skillKeyOf, skillTitleOf } from '../../../../foundation/model/bots/skillNames.ts';
import { useSingleFlightSave } from '../../../client/actions/useSingleFlightSave.ts';
import { UnsavedContext } from '../../../client/notices/unsavedGuard.ts';
import { KitDialogAction } from '../../../platform/app-kit/dialog/actions.tsx';
import { KitField } from '../../../platform/app-kit/fields/KitField.tsx';
import { KitInput } from '../../../platform/app-kit/fields/KitInput.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import { SheetStep } from './sheetParts.tsx';
import type { SkillDraft } from './slotEntries.ts';

interface SkillEditorProps<T extends SkillDraft | null> {
  /** Null for a new one. */
  skill: T;
  /** The file's name, when the skill is a file to people. Only its text can be changed then. */
  fileName?: string;
  /** `from` is the skill as it was when the editor opened. */
  save(draft: SkillDraft, from: T): Promise<void>;
  onSaved(saved: SkillDraft): void;
  onCancel(): void;
}

export function SkillEditor<T extends SkillDraft | null>({
  skill: current,
  fileName = '',
  save,
  onSaved,
  onCancel,
}: SkillEditorProps<T>) {
  // Stays as it was when the editor opened: what others change meanwhile must not get mixed into the user's edits.
  const [skill] = useState(current);
  const { say, locale } = useTexts();
  const saving = useSingleFlightSave();
  const [initial] = useState({ name: '', description: '', ...skill, body: skillBodyOf(skill?.body ?? '') });
  const [typed, setTyped] = useState(initial);
  const { noteUnsaved, noteGone } = use(UnsavedContext);
  useEffect(() => noteUnsaved(typed !== initial, typed.body), [noteUnsaved, typed, initial]);
  useEffect(() => noteGone, [noteGone]);

  const first = fileName ? 'body' : 'name';
  const field = (key: keyof SkillDraft) => ({
    dir: 'auto',
    value: typed[key],
    readOnly: saving.isSaving,
    autoFocus: key === first,
    onChange: ({ currentTarget: { value } }: { currentTarget: { value: string } }) =>
      setTyped({ ...typed, [key]: value }),
  });
  async function submit() {
    // Typing the name as it is shown doesn't rename the skill.
    const isSameName = skillTitleOf(typed.name, locale) === skillTitleOf(initial.name, locale);
    const name = isSameName ? initial.name : typed.name.trim();
    const body = setSkillFrontMatterName(name, withSkillBody(skill?.body ?? '', typed.body));
    const draft = { name, description: typed.description.trim(), body };
    if (!(await saving.run(() => save(draft, skill), say(text.saveFailed)))) return;
    // The editor closes now, and its text must not count as unsaved.
    noteUnsaved(false);
    onSaved(draft);
  }
  const isComplete = skillKeyOf(typed.name) !== '' && typed.body.trim() !== '';
  const actions = (
    <>
      <KitDialogAction
        variant="ghost"
        disabled={saving.isSaving}
        onClick={() => {
          noteUnsaved(false);
          onCancel();
        }}
      >
        {say(text.cancel)}
      </KitDialogAction>
      <KitDialogAction
        variant="primary"
        disabled={!isComplete}
        isPending={saving.isSaving}
        onClick={() => void submit()}
      >
        {say(text.save)}
      </KitDialogAction>
    </>
  );
  const title = say(skill ? text.editSkill : text.write);
  return (
    <SheetStep
      title={fileName ? say(text.editNamed, { name: fileName }) : title}
      error={saving.error}
      actions={actions}
    >
      {!fileName && (
        <>
          <KitField label={say(text.name)} isRequired>
            {(control) => <KitInput {...control} {...field('name')} />}
          </KitField>
          <KitField label={say(text.description)}>
            {(control) => <KitInput {...control} {...field('description')} />}
          </KitField>
        </>
      )}
      <KitField label={say(fileName ? text.fileText : text.instructions)} isRequired>
        {(control) => (
          <textarea className="tamb-kit-input tamb-skill-sheet__text" {...control} {...field('body')} />
        )}
      </KitField>
    </SheetStep>
  );
}
