import { type ReactNode, useId, useState } from 'react';
import { KitDialogAction } from '../../../platform/app-kit/dialog/actions.tsx';
import { reportOutcome } from '../../../platform/errorReports.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { NewSecretFields } from '../../secrets/NewSecretFields.tsx';
import { useNewSecret } from '../../secrets/useNewSecret.ts';
import { text } from '../messages.ts';
import { SlotDialog } from '../SlotDialog.tsx';

interface NewSecretProps {
  serverId: string;
  takenNames: readonly string[];
  onAdded(name: string): void;
  onClose(): void;
}

/** All the user's secrets, and a way to one that they don't have yet. */
export function AddSecretsDialog({ children, ...props }: NewSecretProps & { children: ReactNode }) {
  const say = useTranslate();
  const [isAdding, setAdding] = useState(false);
  if (isAdding) return <NewSecretDialog {...props} onClose={() => setAdding(false)} />;
  return (
    <SlotDialog
      title={say(text.addSecrets)}
      onClose={props.onClose}
      actions={
        <>
          <KitDialogAction onClick={() => setAdding(true)}>{say(text.addNewSecret)}</KitDialogAction>
          <KitDialogAction variant="primary" onClick={props.onClose}>
            {say(text.done)}
          </KitDialogAction>
        </>
      }
    >
      {children}
    </SlotDialog>
  );
}

function NewSecretDialog({ serverId, takenNames, onAdded, onClose }: NewSecretProps) {
  const say = useTranslate();
  const formId = useId();
  const secret = useNewSecret(serverId, takenNames);
  async function save() {
    const name = await secret.save();
    if (name === undefined) return;
    onAdded(name);
    onClose();
  }
  return (
    <SlotDialog
      title={say(text.addNewSecret)}
      onClose={onClose}
      actions={
        <>
          <KitDialogAction
            variant="ghost"
            onClick={() => {
              secret.forget();
              onClose();
            }}
          >
            {say(text.cancel)}
          </KitDialogAction>
          <KitDialogAction variant="primary" type="submit" form={formId} isPending={secret.isPending}>
            {say(text.save)}
          </KitDialogAction>
        </>
      }
    >
      <form
        id={formId}
        className="tamb-setup-dialog"
        noValidate
        onSubmit={(event) => {
          event.preventDefault();
          reportOutcome('team-secrets', save());
        }}
      >
        <NewSecretFields secret={secret} />
      </form>
    </SlotDialog>
  );
}
