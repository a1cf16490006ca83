import { type KeyboardEvent, useEffect, useEffectEvent, useState } from 'react';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import { useProfileEditHandlers } from './profileEdits.ts';

export function SettingsView({ agent }: { agent: AgentRow }) {
  const say = useTranslate();
  const { handleNameChange, handleDescriptionChange } = useProfileEditHandlers(agent.id);
  return (
    <div className="tamb-info-settings">
      <SavingField
        label={say(text.name)}
        value={agent.name}
        onSave={(name) => name && handleNameChange(name)}
      />
      <SavingField
        isMultiline
        label={say(text.description)}
        value={agent.description}
        onSave={handleDescriptionChange}
      />
    </div>
  );
}

/** Saves when it is left, also by the pane closing, and a single line on Enter. Escape takes the typing back. */
function SavingField(props: {
  label: string;
  value: string;
  isMultiline?: boolean;
  onSave(value: string): void;
}) {
  const { label, value, isMultiline = false, onSave } = props;
  const [typed, setTyped] = useState<string | null>(null);
  const save = () => {
    if (typed !== null && typed.trim() !== value) onSave(typed.trim());
    setTyped(null);
  };
  const saveOnLeaving = useEffectEvent(save);
  useEffect(() => () => saveOnLeaving(), []);
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'Enter' && !isMultiline) save();
    if (event.key !== 'Escape' || typed === null) return;
    event.preventDefault();
    setTyped(null);
  };
  const Field = isMultiline ? 'textarea' : 'input';
  return (
    <label>
      <KitText level="label" color="tertiary">
        {label}
      </KitText>
      <Field
        className="tamb-info-settings__field"
        dir="auto"
        value={typed ?? value}
        onChange={({ target }) => setTyped(target.value)}
        onKeyDown={onKeyDown}
        onBlur={save}
      />
    </label>
  );
}
