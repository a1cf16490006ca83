import { useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { VaultCredential } from '../../../../contracts/host/vault.ts';
import { structuralEquals } from '../../../../foundation/resources/structuralEquals.ts';
import { useTypedForm } from '../../../client/answers/useTypedForm.ts';
import { CopyTextButton } from '../../../platform/app-kit/buttons/copyButtons.tsx';
import { KitDialogAction, KitDialogActionsSpacer } from '../../../platform/app-kit/dialog/actions.tsx';
import { dateText } from '../../../platform/messages/dateTexts.ts';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { firstControl } from '../../../platform/ui-kit/dialog/DialogRoot.tsx';
import { text as shared } from '../parts/messages.ts';
import { useVaultSave } from '../parts/useVaultSave.ts';
import { DetailList, DetailRow, RemoveButton, VaultDialog, VaultDialogFace } from '../parts/VaultDialog.tsx';
import { loginHostOf, loginNameOf, loginTitleOf } from './loginDisplay.ts';
import { type LoginDraft, loginDraftOf } from './loginDraft.ts';
import { LoginForm } from './LoginForm.tsx';
import { type LoginOwner, useLoginVault } from './loginVault.ts';
import { text } from './messages.ts';
import { SiteMark } from './SiteMark.tsx';
import { hostAndPortOf } from './sites.ts';

interface VaultLoginDialogProps {
  /** Null: a new one. */
  credential: VaultCredential | null;
  owner?: LoginOwner;
  /** Opens a saved login in its form at once. */
  startsInForm?: boolean;
  isUnasked?: boolean;
  /** Also after it was saved or removed. */
  onClose(): void;
}

const PERSON: LoginOwner = { kind: 'person' };

const placeOf = (owner: LoginOwner, login: VaultCredential | null) =>
  `vault-login:${owner.kind === 'person' ? '' : owner.serverId}:${login?.id ?? ''}`;

/** Shows a login, changes it or removes it; or adds one. */
export function VaultLoginDialog({
  credential: login,
  owner = PERSON,
  startsInForm = false,
  isUnasked,
  onClose,
}: VaultLoginDialogProps) {
  const { say, locale } = useTexts();
  const vault = useLoginVault(owner);
  const saving = useVaultSave();
  // What is typed is kept apart from the login, which others may change before the form is opened again.
  const [typed, setTyped, forget, isTyped] = useTypedForm<Partial<LoginDraft>>(placeOf(owner, login), {});
  const [isEditing, setEditing] = useState(startsInForm || !login || isTyped);
  const editButton = useRef<HTMLButtonElement>(null);
  const leading = login && <SiteMark host={loginHostOf(login)} variant="tile" />;
  const title = login ? loginTitleOf(login) : say(text.newLogin);
  const saved = loginDraftOf(login);
  const edit = (change: Partial<LoginDraft>) =>
    setTyped((before) => {
      const next = { ...before, ...change };
      // A user who has undone their changes needn't be asked about them.
      return structuralEquals({ ...saved, ...next }, saved) ? {} : next;
    });
  const leave = () => {
    forget();
    onClose();
  };
  const frame = {
    ...{ leading, title, isUnasked, isTyped },
    isBusy: saving.isSaving,
    holdsInput: isEditing,
    onClose: leave,
  };
  return (
    <VaultDialog {...frame} initialFocus={isEditing ? 'first-control' : editButton}>
      {isEditing || !login ? (
        <LoginForm
          {...{ login, vault, saving }}
          draft={{ ...saved, ...typed }}
          onEdit={edit}
          onCancel={() => {
            saving.clearError();
            if (startsInForm || !login) leave();
            else {
              setTyped({});
              flushSync(() => setEditing(false));
              editButton.current?.focus();
            }
          }}
          onDone={leave}
        />
      ) : (
        <VaultDialogFace
          note={
            login.updatedAtMs > 0 && say(text.updated, { date: dateText(login.updatedAtMs, 'date', locale) })
          }
          actions={
            <>
              <RemoveButton
                label={say(text.removeNamed, { name: loginNameOf(login) })}
                onRemove={() => void vault.confirmRemoval(login).then((isGone) => isGone && onClose())}
              />
              <KitDialogActionsSpacer />
              <KitDialogAction
                ref={editButton}
                onClick={({ currentTarget }) => {
                  const dialog = currentTarget.closest<HTMLElement>('[role="dialog"]');
                  flushSync(() => setEditing(true));
                  firstControl(dialog)?.focus();
                }}
              >
                {say(text.edit)}
              </KitDialogAction>
            </>
          }
        >
          <LoginDetails login={login} />
        </VaultDialogFace>
      )}
    </VaultDialog>
  );
}

function LoginDetails({ login: { sites, username, notes } }: { login: VaultCredential }) {
  const say = useTranslate();
  return (
    <DetailList>
      {sites.length > 0 && (
        <DetailRow term={say(sites.length > 1 ? text.websites : text.website)}>
          {sites.map(hostAndPortOf).join('\n')}
        </DetailRow>
      )}
      {username && (
        <DetailRow
          term={say(text.username)}
          trailing={<CopyTextButton text={username} label={say(text.copy, { label: say(text.username) })} />}
        >
          {username}
        </DetailRow>
      )}
      <DetailRow term={say(text.password)}>
        <span role="img" aria-label={say(text.passwordSet)}>
          ••••••••••
        </span>
      </DetailRow>
      {notes && <DetailRow term={say(shared.hints)}>{notes}</DetailRow>}
    </DetailList>
  );
}
