import { useState } from 'react';
import { VAULT_LENGTHS, type VaultCredential } from '../../../../contracts/host/vault.ts';
import type { SaveRunner } from '../../../client/actions/useSingleFlightSave.ts';
import { KitField } from '../../../platform/app-kit/fields/KitField.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { TextInput } from '../../../platform/ui-kit/fields/TextInput.tsx';
import { text as shared } from '../parts/messages.ts';
import { RepeatedField } from '../parts/RepeatedField.tsx';
import { ItemForm, RemoveButton } from '../parts/VaultDialog.tsx';
import { loginNameOf } from './loginDisplay.ts';
import { type LoginDraft, type LoginProblems, readLoginDraft } from './loginDraft.ts';
import type { useLoginVault } from './loginVault.ts';
import { text } from './messages.ts';
import { PasswordInput } from './PasswordInput.tsx';
import { SiteMark } from './SiteMark.tsx';
import { hostOfSite } from './sites.ts';

interface LoginFormProps {
  /** Null: a new one. */
  login: VaultCredential | null;
  draft: LoginDraft;
  onEdit(change: Partial<LoginDraft>): void;
  vault: ReturnType<typeof useLoginVault>;
  saving: SaveRunner;
  onCancel(): void;
  /** It was saved or removed. */
  onDone(): void;
}

export function LoginForm({ login, draft, onEdit, vault, saving, onCancel, onDone }: LoginFormProps) {
  const say = useTranslate();
  const [problems, setProblems] = useState<LoginProblems>({ sites: new Map() });
  const edit = (change: Partial<LoginDraft>) => {
    onEdit(change);
    if (change.sites || change.password) setProblems({ sites: new Map() });
  };
  const disabled = saving.isSaving;

  function submit() {
    const read = readLoginDraft(draft, login);
    if ('problems' in read) return setProblems(read.problems);
    void saving
      .run(() => vault.put(read.values, login), say(shared.saveFailed))
      .then((isSaved) => isSaved && onDone());
  }
  return (
    <ItemForm
      label={say(login ? text.editLogin : text.newLogin)}
      saving={saving}
      removal={
        login && (
          <RemoveButton
            label={say(text.removeNamed, { name: loginNameOf(login) })}
            disabled={disabled}
            onRemove={() => void vault.confirmRemoval(login).then((isGone) => isGone && onDone())}
          />
        )
      }
      onSubmit={submit}
      onCancel={onCancel}
    >
      <RepeatedField
        label={say(text.website)}
        addLabel={say(text.anotherWebsite)}
        removeLabel={say(text.removeWebsite)}
        values={draft.sites}
        errors={new Map([...problems.sites].map(([place, problem]) => [place, say(problem)]))}
        isRequired
        disabled={disabled}
        input={{ inputMode: 'url', maxLength: VAULT_LENGTHS.site, placeholder: 'example.com' }}
        leading={(site) => <SiteMark host={hostOfSite(site.trim())} variant="input" />}
        onChange={(sites) => edit({ sites })}
      />
      <KitField label={say(text.username)}>
        {(control) => (
          <TextInput
            {...control}
            autoComplete="off"
            spellCheck={false}
            dir="ltr"
            maxLength={VAULT_LENGTHS.username}
            disabled={disabled}
            value={draft.username}
            onChange={({ target }) => edit({ username: target.value })}
          />
        )}
      </KitField>
      <KitField
        label={say(text.password)}
        error={problems.password && say(problems.password, { most: VAULT_LENGTHS.password })}
        isRequired={!login}
      >
        {(control) => (
          <PasswordInput
            {...control}
            placeholder={login ? say(text.unchanged) : undefined}
            disabled={disabled}
            typedBefore={draft.password}
            onChange={(password) => edit({ password })}
          />
        )}
      </KitField>
      <KitField label={say(text.name)} requirementMarker="optional">
        {(control) => (
          <TextInput
            {...control}
            autoComplete="off"
            maxLength={VAULT_LENGTHS.title}
            placeholder={hostOfSite(draft.sites.find((site) => site.trim())?.trim())}
            disabled={disabled}
            value={draft.title}
            onChange={({ target }) => edit({ title: target.value })}
          />
        )}
      </KitField>
      <KitField label={say(shared.hints)} hint={say(shared.hintsHint)} requirementMarker="optional">
        {(control) => (
          <TextInput
            {...control}
            autoComplete="off"
            maxLength={VAULT_LENGTHS.notes}
            disabled={disabled}
            value={draft.notes}
            onChange={({ target }) => edit({ notes: target.value })}
          />
        )}
      </KitField>
    </ItemForm>
  );
}
