import { type ReactNode, useId, useState } from 'react';
import {
  orvoBotSecretNameProblem,
  orvoBotSecretValueProblem,
} from '../../../../foundation/model/bots/botSecretRules.ts';
import { AnswerNote } from '../../../chat/answers/RequestCard.tsx';
import { useOrvoBotSecretProblemText } from '../../../commerce/vault/secretProblems.ts';
import { useOrvoBotSecrets } from '../../../commerce/vault/useOrvoBotSecrets.ts';
import { KitDialogAction } from '../../../platform/app-kit/dialog/actions.tsx';
import { KitField } from '../../../platform/app-kit/fields/KitField.tsx';
import { KitInput } from '../../../platform/app-kit/fields/KitInput.tsx';
import { KitSecretInput } from '../../../platform/app-kit/fields/KitSecretInput.tsx';
import { reportOutcome } from '../../../platform/errorReports.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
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
  const problemText = useOrvoBotSecretProblemText();
  const { put, isPending, saveFailure } = useOrvoBotSecrets();
  const [secret, setSecret] = useState({ name: '', description: '', value: '' });
  const [wasSubmitted, setSubmitted] = useState(false);
  const [nameProblem, valueProblem] = [
    orvoBotSecretNameProblem(secret.name),
    orvoBotSecretValueProblem(secret.value),
  ];
  const errors = {
    name: nameProblem
      ? problemText.name(nameProblem)
      : takenNames.includes(secret.name) && say(text.secretExists),
    description: false,
    value: valueProblem && problemText.value(valueProblem),
  };

  async function save() {
    setSubmitted(true);
    if (errors.name || errors.value || isPending) return;
    await put(serverId, secret);
    onAdded(secret.name);
    onClose();
  }
  const field = (key: keyof typeof secret, label: string) => (
    <KitField
      label={label}
      isRequired={key !== 'description'}
      error={(wasSubmitted && !isPending && errors[key]) || undefined}
    >
      {(control) =>
        key === 'value' ? (
          <KitSecretInput
            {...control}
            secret={secret.value}
            onSecretChange={(value) => setSecret({ ...secret, value })}
          />
        ) : (
          <KitInput
            {...control}
            autoComplete="off"
            spellCheck={false}
            value={secret[key]}
            onChange={({ target }) => setSecret({ ...secret, [key]: target.value })}
          />
        )
      }
    </KitField>
  );
  return (
    <SlotDialog
      title={say(text.addNewSecret)}
      onClose={onClose}
      actions={
        <>
          <KitDialogAction variant="ghost" onClick={onClose}>
            {say(text.cancel)}
          </KitDialogAction>
          <KitDialogAction variant="primary" type="submit" form={formId} isPending={isPending}>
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
        {field('name', say(text.secretName))}
        {field('description', say(text.secretDescription))}
        {field('value', say(text.secretValue))}
        {saveFailure !== null && <AnswerNote>{say(text.copyFailed, { name: secret.name })}</AnswerNote>}
      </form>
    </SlotDialog>
  );
}
