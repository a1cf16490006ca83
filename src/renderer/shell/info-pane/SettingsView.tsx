import { type KeyboardEvent, useEffect, useEffectEvent, useRef } from 'react';
import { DraftingModeControl } from '../../agent-requests/drafts/DraftingModeControl.tsx';
import { text as draftText } from '../../agent-requests/drafts/messages.ts';
import { AnswerNote } from '../../chat/answers/RequestCard.tsx';
import { useLocalAnswer } from '../../chat/answers/useLocalAnswer.ts';
import { useDraftingMode } from '../../agent-requests/drafts/useDraftingMode.ts';
import { useDiscardQuestion } from '../../client/notices/unsavedGuard.ts';
import { answerKeyOf } from '../../client/answers/answerKinds.ts';
import { createWindowHolds } from '../../client/persistence/windowHolds.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { text } from './messages.ts';
import { useProfileEditHandlers } from './profileEdits.ts';
import { isComposingKey } from '../../platform/input/composingKey.ts';

export function SettingsView({ agent }: { agent: AgentRow }) {
  const say = useTranslate();
  const { handleNameChange, handleDescriptionChange } = useProfileEditHandlers(agent.id);
  return (
    <div className="tamb-info-settings">
      <SavingField
        agentId={agent.id}
        field="name"
        label={say(text.name)}
        value={agent.name}
        onSave={async (name) => name === '' || handleNameChange(name)}
      />
      <SavingField
        isMultiline
        agentId={agent.id}
        field="description"
        label={say(text.description)}
        value={agent.description}
        onSave={handleDescriptionChange}
      />
      {useDraftingMode(agent.id) && (
        <div className="tamb-info-settings__choice">
          <KitText level="label" color="tertiary">
            {say(draftText.draftingMode)}
          </KitText>
          <DraftingModeControl agentId={agent.id} />
        </div>
      )}
    </div>
  );
}

/** Notes which window a field is being typed in. One that has ended, such as by a restart, doesn't count. */
const typists = createWindowHolds('profile-edit');

/**
 * Saves when the user leaves the field or the pane closes, and a single line also on Enter. Escape drops what was
 * typed, but asks first if the field has several lines. Text that can't be saved stays in the field, even while the
 * pane is closed. So does text that would replace somebody else's new text unseen, until the user chooses.
 */
function SavingField(props: {
  agentId: string;
  field: 'name' | 'description';
  label: string;
  value: string;
  isMultiline?: boolean;
  /** Answers whether it worked. */
  onSave(value: string): Promise<boolean>;
}) {
  const { agentId, field, label, value, isMultiline = false, onSave } = props;
  const say = useTranslate();
  const edit = useLocalAnswer('profile-edit', agentId, answerKeyOf('profile', field));
  const mayDiscard = useDiscardQuestion();
  /** The question takes the focus from the field, which must save nothing meanwhile. */
  const isAsking = useRef(false);
  const hold = `${agentId}:${field}`;
  const isTypedHere = useRef(false);
  const discard = async () => {
    isAsking.current = true;
    const isSure = await mayDiscard();
    isAsking.current = false;
    if (isSure) edit.clear();
  };
  const save = async () => {
    if (isAsking.current) return;
    const { typed, state, seen = [] } = edit.peek() ?? {};
    if (typed === undefined || state === 'saving' || state === 'overtaken') return;
    if (typed.trim() === value) return edit.clear();
    if (!seen.includes(value)) return edit.record({ typed, state: 'overtaken', seen });
    const saving = { typed, state: 'saving', seen: [...seen, typed.trim()] } as const;
    edit.record(saving);
    isTypedHere.current = false;
    const isSaved = await onSave(typed.trim());
    // Typing may have gone on meanwhile.
    if (edit.peek() !== saving) return;
    if (isSaved) edit.clear();
    else edit.record({ ...saving, state: 'refused' });
  };
  const saveMine = () => {
    const { typed = value, seen = [] } = edit.peek() ?? {};
    edit.record({ typed, state: 'typing', seen: [...seen, value] });
    void save();
  };
  const saveOnLeaving = useEffectEvent(async () => {
    // In another window, the user may be in the middle of a sentence.
    const isOurs = isTypedHere.current || (edit.value && (await typists.takeIfFree(hold)));
    if (isOurs && edit.peek()?.state === 'typing') await save();
    typists.release(hold);
  });
  useEffect(() => () => void saveOnLeaving(), []);
  const onKeyDown = (event: KeyboardEvent) => {
    if (isComposingKey(event.nativeEvent)) return;
    if (event.key === 'Enter' && !isMultiline) void save();
    if (event.key !== 'Escape' || !edit.value) return;
    event.preventDefault();
    if (isMultiline && edit.value.typed.trim() !== value) void discard();
    else edit.clear();
  };
  // An edit that was cut off by a change of the account has been sent again by itself.
  const isRefused = edit.value?.state === 'refused' && edit.value.typed.trim() !== value;
  const Field = isMultiline ? 'textarea' : 'input';
  return (
    <div>
      <label>
        <KitText level="label" color="tertiary">
          {label}
        </KitText>
        <Field
          className="tamb-info-settings__field"
          dir="auto"
          value={edit.value?.typed ?? value}
          onChange={({ target }) => {
            isTypedHere.current = true;
            typists.take(hold);
            edit.record({ typed: target.value, state: 'typing', seen: edit.peek()?.seen ?? [value] });
          }}
          onKeyDown={onKeyDown}
          // A glance at another window doesn't end the edit: others would read half a name.
          onBlur={({ currentTarget }) => document.activeElement !== currentTarget && void save()}
        />
      </label>
      {isRefused && <AnswerNote>{say(text.notSaved)}</AnswerNote>}
      {edit.value?.state === 'overtaken' && (
        <>
          <AnswerNote>{say(text.changedMeanwhile, { text: value })}</AnswerNote>
          <div className="tamb-info-settings__conflict">
            <Button size="sm" variant="secondary" onClick={saveMine}>
              {say(text.saveMine)}
            </Button>
            <Button size="sm" variant="ghost" onClick={edit.clear}>
              {say(text.keepTheirs)}
            </Button>
          </div>
        </>
      )}
    </div>
  );
}
