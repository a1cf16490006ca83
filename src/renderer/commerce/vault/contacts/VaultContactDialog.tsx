import { useMemo, useState } from 'react';
import type { VaultCredential } from '../../../../contracts/host/vault.ts';
import { VAULT_LENGTHS } from '../../../../contracts/host/vault.ts';
import { createFormDraft } from '../../../client/answers/formDraft.ts';
import { useClient } from '../../../client/useClient.tsx';
import { KitField, type KitFieldProps } from '../../../platform/app-kit/fields/KitField.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { TextInput, type TextInputProps } from '../../../platform/ui-kit/fields/TextInput.tsx';
import { useAddresses } from '../../forms/address/useAddresses.ts';
import { AddressFields } from '../parts/AddressFields.tsx';
import { addressFieldsOf, addressIn, addressValuesOf } from '../parts/addressFields.ts';
import { ItemRemoval } from '../parts/ItemRemoval.tsx';
import { text as shared } from '../parts/messages.ts';
import { RepeatedField } from '../parts/RepeatedField.tsx';
import { useItemSave } from '../parts/useItemSave.ts';
import { ItemForm, VaultDialog } from '../parts/VaultDialog.tsx';
import { text } from './messages.ts';

interface VaultContactDialogProps {
  /** Null: a new one. */
  credential: VaultCredential | null;
  isUnasked?: boolean;
  /** Hears of the contact before the dialog closes. */
  onSaved?(contact: VaultCredential): void;
  /** Also after it was saved or removed. */
  onClose(): void;
}

/** What the service takes of each part. */
const PART_MAX_LENGTH = 200;
const NO_PROBLEMS: ReadonlyMap<string, string> = new Map();

const filled = (values: readonly string[]) => values.map((value) => value.trim()).filter(Boolean);
const orBlank = (values: readonly string[]) => (values.length > 0 ? values : ['']);

/** A person's name, address and the ways to reach them, which Bots fill into forms. */
export function VaultContactDialog({
  credential: saved,
  isUnasked,
  onSaved,
  onClose,
}: VaultContactDialogProps) {
  const say = useTranslate();
  const { orvoBotVault } = useClient();
  const { saving, save } = useItemSave({ onSaved, onClose });
  const contact = saved?.contact;
  const [lines, setLines] = useState({
    title: saved?.title ?? '',
    name: contact?.name ?? '',
    notes: saved?.notes ?? '',
  });
  const [emails, setEmails] = useState(() =>
    orBlank(filled([contact?.email ?? '', ...(contact?.more?.emails ?? [])])),
  );
  const [phones, setPhones] = useState(() =>
    orBlank(filled([contact?.phone ?? '', ...(contact?.more?.phones ?? [])])),
  );
  const [wasTried, setTried] = useState(false);
  const canAct = !saving.isSaving;

  const fields = useMemo(() => addressFieldsOf('contact', say, { isRequired: false }), [say]);
  const [draft] = useState(() => {
    const made = createFormDraft(fields.map(({ id }) => id));
    if (contact) made.store.write(addressValuesOf('contact', contact));
    return made;
  });
  const values = useStore(draft.store.values);
  const addresses = useAddresses({ fields, values: draft.store, guessed: draft.guessed, canAct });

  const address = addressIn('contact', values);
  const title = filled([lines.title, lines.name, address.line1])[0] ?? '';
  const badEmails = new Map(
    emails.flatMap((email, place) =>
      email.trim() === '' || /^[^\s@]+@[^\s@]+$/.test(email.trim()) ? [] : [[place, say(text.badEmail)]],
    ),
  );

  function submit() {
    setTried(true);
    if (title === '' || badEmails.size > 0) return;
    const [email = '', ...otherEmails] = filled(emails);
    const [phone = '', ...otherPhones] = filled(phones);
    save(() =>
      orvoBotVault.putContact({
        id: saved?.id ?? '',
        title,
        contact: {
          ...address,
          name: lines.name.trim(),
          email,
          phone,
          more: { emails: otherEmails, phones: otherPhones },
        },
        notes: lines.notes.trim(),
      }),
    );
  }
  const line = (
    key: keyof typeof lines,
    { label, hint, error, ...input }: Pick<KitFieldProps, 'label' | 'hint' | 'error'> & TextInputProps,
  ) => (
    <KitField {...{ label, hint, error }}>
      {(control) => (
        <TextInput
          autoComplete="off"
          maxLength={PART_MAX_LENGTH}
          {...input}
          {...control}
          disabled={!canAct}
          value={lines[key]}
          onChange={({ target }) => setLines((before) => ({ ...before, [key]: target.value }))}
        />
      )}
    </KitField>
  );
  const repeated = { disabled: !canAct, input: { maxLength: PART_MAX_LENGTH } };
  const heading = saved ? title || saved.title : say(text.newContact);
  return (
    <VaultDialog
      title={heading}
      isBusy={saving.isSaving}
      isUnasked={isUnasked}
      holdsInput
      initialFocus="first-control"
      onClose={onClose}
    >
      <ItemForm
        label={heading}
        saving={saving}
        removal={
          saved && (
            <ItemRemoval
              id={saved.id}
              label={say(text.removeNamed, { name: saved.title })}
              question={{ title: text.removeTitle, description: text.removeDescription }}
              disabled={!canAct}
              onRemoved={onClose}
            />
          )
        }
        onSubmit={submit}
        onCancel={onClose}
      >
        {line('title', {
          label: say(text.label),
          placeholder: say(text.labelExample),
          error: wasTried && title === '' ? say(text.empty) : undefined,
        })}
        {line('name', { label: say(text.name) })}
        <RepeatedField
          {...repeated}
          label={say(text.email)}
          addLabel={say(text.anotherEmail)}
          removeLabel={say(text.removeEmail)}
          values={emails}
          errors={wasTried ? badEmails : undefined}
          onChange={setEmails}
        />
        <RepeatedField
          {...repeated}
          label={say(text.phone)}
          addLabel={say(text.anotherPhone)}
          removeLabel={say(text.removePhone)}
          values={phones}
          onChange={setPhones}
        />
        <AddressFields {...{ fields, values, addresses, canAct }} errors={NO_PROBLEMS} />
        {line('notes', {
          label: say(shared.hints),
          hint: say(shared.hintsHint),
          maxLength: VAULT_LENGTHS.notes,
        })}
      </ItemForm>
    </VaultDialog>
  );
}
