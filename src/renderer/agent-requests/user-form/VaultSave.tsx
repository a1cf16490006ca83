import { VAULT_LABEL_KEY } from '../../../card-formats/forms/userForm.ts';
import type { FormChoices } from '../../client/answers/formDraft.ts';
import { CheckboxRow } from '../../commerce/forms/controls/CheckboxRow.tsx';
import { FormField } from '../../commerce/forms/controls/FormField.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import type { VaultOffer } from './submitForm.ts';

interface VaultSaveProps {
  offer: VaultOffer;
  choices: FormChoices;
  canAct: boolean;
  onChoose(change: Partial<FormChoices>): void;
}

export function VaultSave({ offer: { isLocked, takesLabel }, choices, canAct, onChoose }: VaultSaveProps) {
  const say = useTranslate();
  const isChecked = isLocked || choices.savesToVault;
  const label = { id: VAULT_LABEL_KEY, label: say(text.contactLabel), type: 'text' };
  return (
    <>
      <CheckboxRow
        name="orvo-bot-vault-save"
        label={say(text.saveToVault)}
        hint={isLocked ? say(text.savedPrivately) : undefined}
        requirementMarker="none"
        isChecked={isChecked}
        disabled={!canAct || isLocked}
        onChange={(savesToVault) => onChoose({ savesToVault })}
      />
      {takesLabel && isChecked && (
        <FormField
          field={label}
          fields={[label]}
          value={choices.contactLabel}
          canAct={canAct}
          onValueChange={(_, contactLabel) => onChoose({ contactLabel })}
        />
      )}
    </>
  );
}
