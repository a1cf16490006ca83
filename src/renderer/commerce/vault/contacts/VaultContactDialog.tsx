import { useMemo, useRef, useState } from 'react';
import type { FormValues } from '../../../../card-formats/forms/userForm.ts';
import { VAULT_LENGTHS, type VaultCredential } from '../../../../contracts/host/vault.ts';
import { useClient } from '../../../client/useClient.tsx';
import { KitField, type KitFieldProps } from '../../../platform/app-kit/fields/KitField.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { TextInput, type TextInputProps } from '../../../platform/ui-kit/fields/TextInput.tsx';
import { useAddresses } from '../../forms/address/useAddresses.ts';
import { AddressFields } from '../parts/AddressFields.tsx';
import { addressFieldsOf, addressIn, addressValuesOf, tooLongAddressFields } from '../parts/addressFields.ts';
import { ItemRemoval } from '../parts/ItemRemoval.tsx';
import { text as shared } from '../parts/messages.ts';
import { RepeatedField } from '../parts/RepeatedField.tsx';
import { useItemDraft } from '../parts/useItemDraft.ts';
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

type LineKey = 'title' | 'name' | 'notes';

interface Reaches {
  emails: readonly string[];
  phones: readonly string[];
}

const filled = (values: readonly string[]) => values.map((value) => value.trim()).filter(Boolean);
const orBlank = (values: readonly string[]) => (values.length > 0 ? values : ['']);

/** What the form saves with these values. */
function contactIn(values: FormValues, reaches: Reaches) {
  const line = (key: LineKey) => values[key]?.trim() ?? '';
  const address = addressIn('contact', values);
  const [email = '', ...emails] = filled(reaches.emails);
  const [phone = '', ...phones] = filled(reaches.phones);
  return {
    title: line('title') || line('name') || address.line1,
    contact: { ...address, name: line('name'), email, phone, more: { emails, phones } },
    notes: line('notes'),
  };
}

/** A label that was taken from the street or the name changes with it: a Bot is told where to ship by the label. */
function labelIn(values: FormValues, saved: FormValues): string {
  const { title = '' } = values;
  const source = title === saved.title && ['contact_line1', 'name'].find((id) => saved[id] === title);
  return (source && title && values[source]) || title;
}

/** A person's name, address and the ways to reach them, which Bots fill into forms. */
export function VaultContactDialog({
  credential: saved,
  isUnasked,
  onSaved,
  onClose,
}: VaultContactDialogProps) {
  const say = useTranslate();
  const { orvoBotVault } = useClient();
  const contact = saved?.contact;
  const savedValues: FormValues = {
    title: saved?.title ?? '',
    name: contact?.name ?? '',
    notes: saved?.notes ?? '',
    ...(contact && addressValuesOf('contact', contact)),
  };
  const savedReaches: Reaches = {
    emails: orBlank(filled([contact?.email ?? '', ...(contact?.more?.emails ?? [])])),
    phones: orBlank(filled([contact?.phone ?? '', ...(contact?.more?.phones ?? [])])),
  };
  const draft = useItemDraft<Reaches>(`vault-contact:${saved?.id ?? ''}`, savedValues);
  /** A label that is being typed may pass through the saved one. */
  const [isLabelTyped, setLabelTyped] = useState(false);
  const values: FormValues = isLabelTyped
    ? draft.values
    : { ...draft.values, title: labelIn(draft.values, savedValues) };
  const { emails, phones } = { ...savedReaches, ...draft.choices };
  const leave = () => {
    draft.forget();
    onClose();
  };
  const { saving, save } = useItemSave({ onSaved, onClose: leave });
  const [wasTried, setTried] = useState(false);
  const canAct = !saving.isSaving;
  const fields = useMemo(() => addressFieldsOf('contact', say, { isRequired: false }), [say]);
  const addresses = useAddresses({ fields, values: draft.store, guessed: draft.guessed, canAct });
  const lineOf = (key: LineKey) => values[key] ?? '';
  const edited = { id: saved?.id ?? '', ...contactIn(values, { emails, phones }) };
  const { title } = edited;
  const tries = useRef<(typeof edited)[]>([]);
  const badEmails = new Map(
    emails.flatMap((email, place) =>
      email.trim() === '' || /^[^\s@]+@[^\s@]+$/.test(email.trim()) ? [] : [[place, say(text.badEmail)]],
    ),
  );

  const tooLong = new Map(
    tooLongAddressFields('contact', values).map((id) => [
      id,
      say(shared.tooLong, { most: VAULT_LENGTHS.part }),
    ]),
  );
  function submit() {
    setTried(true);
    if (title === '' || badEmails.size > 0 || tooLong.size > 0) return;
    save(() => {
      const known = saved
        ? [{ id: saved.id, ...contactIn(savedValues, savedReaches) }, ...tries.current]
        : [];
      tries.current.push(edited);
      return orvoBotVault.putContact(edited, known);
    });
  }
  const line = (
    key: LineKey,
    { label, hint, error, ...input }: Pick<KitFieldProps, 'label' | 'hint' | 'error'> & TextInputProps,
  ) => (
    <KitField {...{ label, hint, error }}>
      {(control) => (
        <TextInput
          autoComplete="off"
          maxLength={VAULT_LENGTHS.part}
          {...input}
          {...control}
          disabled={!canAct}
          value={lineOf(key)}
          onChange={({ target }) => {
            if (key === 'title') setLabelTyped(true);
            draft.store.write({ [key]: target.value });
          }}
        />
      )}
    </KitField>
  );
  const repeated = { disabled: !canAct, input: { maxLength: VAULT_LENGTHS.part } };
  const heading = saved ? title || saved.title : say(text.newContact);
  return (
    <VaultDialog
      title={heading}
      isBusy={saving.isSaving}
      isUnasked={isUnasked}
      holdsInput
      isTyped={draft.isTyped}
      initialFocus="first-control"
      onClose={leave}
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
              onRemoved={leave}
            />
          )
        }
        onSubmit={submit}
        onCancel={leave}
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
          onChange={(typed) => draft.choose({ emails: typed })}
        />
        <RepeatedField
          {...repeated}
          label={say(text.phone)}
          addLabel={say(text.anotherPhone)}
          removeLabel={say(text.removePhone)}
          values={phones}
          onChange={(typed) => draft.choose({ phones: typed })}
        />
        <AddressFields {...{ fields, values, addresses, canAct }} errors={tooLong} />
        {line('notes', {
          label: say(shared.hints),
          hint: say(shared.hintsHint),
          maxLength: VAULT_LENGTHS.notes,
        })}
      </ItemForm>
    </VaultDialog>
  );
}
