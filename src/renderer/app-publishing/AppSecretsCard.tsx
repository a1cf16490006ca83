import { type ReactNode, useId } from 'react';
import type { SendMessageEntry } from '../../card-formats/transcriptEntry.ts';
import type { AppSecret } from '../../contracts/coordinator/cloudAgents.ts';
import { AnswerNote, keepFocusInRow, RequestCard, RequestText } from '../chat/answers/RequestCard.tsx';
import { RequestEntry } from '../chat/answers/RequestEntry.tsx';
import { useFormDraft } from '../chat/answers/useFormDraft.ts';
import { visibleLineOf } from '../chat/answers/visibleText.ts';
import type { CardViewProps } from '../chat/entry-views/pieces/cardRoutes.tsx';
import { UnknownMessageRow } from '../chat/entry-views/pieces/UnknownMessageCard.tsx';
import {
  type AppSecretsCardFacts,
  useCloudAgentAppSecrets,
} from '../client/cloud-agents/useCloudAgentAppSecrets.ts';
import { KitSecretInput } from '../platform/app-kit/fields/KitSecretInput.tsx';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { useStore } from '../platform/stores/useStoreSelector.ts';
import { Button } from '../platform/ui-kit/buttons/Button.tsx';
import { Icon } from '../platform/ui-kit/icon/Icon.tsx';
import { appSecretsRequestOf } from './appSecretsRequest.ts';
import { text } from './messages.ts';
import './publishing.css';
import { useSecretsSubmission } from './useSecretsSubmission.ts';
import { isComposingKey } from '../platform/input/composingKey.ts';

/** Asks for the values that an app needs, and says of each whether it has arrived. */
export function AppSecretsCard({ entry }: CardViewProps<SendMessageEntry>) {
  const request = appSecretsRequestOf(entry);
  if (!request) return <UnknownMessageRow entry={entry} />;
  return (
    <RequestEntry entry={entry} variant="question">
      <SecretsForm entryId={entry.id} request={request} />
    </RequestEntry>
  );
}

interface SecretsFormProps {
  entryId: string;
  request: AppSecretsCardFacts & { appName: string };
}

function SecretsForm({ entryId, request }: SecretsFormProps) {
  const say = useTranslate();
  const view = useCloudAgentAppSecrets(request, true);
  const { store } = useFormDraft(
    entryId,
    request.secrets.map(({ name }) => name),
  );
  const values = useStore(store.values);
  const { isSending, note, send } = useSecretsSubmission(view);
  const missing = view.secrets.filter(({ isSet }) => !isSet);
  const isDone = view.access === 'ready' && missing.length === 0;
  const filled = missing.flatMap(({ name }) => {
    const value = values[name];
    return value ? [{ name, value }] : [];
  });

  async function submit() {
    if (filled.length === 0) return;
    keepFocusInRow(document.activeElement);
    const arrived = await send(filled);
    store.write(Object.fromEntries(arrived.map((name) => [name, ''])));
  }
  /**
   * Moves to a missing key before submitting: while this one is being saved, the next would be typed into the prompt.
   */
  function enter(field: HTMLInputElement) {
    const fields = field.closest('ul')?.querySelectorAll('input') ?? [];
    const next = field.value === '' ? undefined : [...fields].find(({ value }) => value === '');
    if (next) next.focus();
    else void submit();
  }
  const title = request.appName
    ? say(text.secretsFor, { name: visibleLineOf(request.appName) })
    : say(text.secretsForApp);
  const body = (children: ReactNode, actions?: ReactNode) => (
    <RequestCard icon="key" title={title} isWaiting={!isDone && !view.isUnpublished} actions={actions}>
      {children}
    </RequestCard>
  );
  if (view.isUnpublished) return body(<RequestText>{say(text.appOffline)}</RequestText>);
  return body(
    <>
      <RequestText>{say(isDone ? text.allArrived : text.secretsIntro)}</RequestText>
      <ul className="tamb-app-secrets">
        {view.secrets.map((secret) => (
          <SecretRow
            key={secret.name}
            secret={secret}
            value={values[secret.name] ?? ''}
            isSending={isSending}
            onChange={(value) => store.write({ [secret.name]: value })}
            onEnter={enter}
          />
        ))}
      </ul>
      {view.access === 'unread' && <RequestText>{say(text.secretsUnread)}</RequestText>}
      {note && <AnswerNote>{note}</AnswerNote>}
    </>,
    !isDone && (
      <Button
        variant="primary"
        isPending={isSending}
        disabled={filled.length === 0}
        pendingLabel={say(text.saving)}
        onClick={() => void submit()}
      >
        {say(text.save)}
      </Button>
    ),
  );
}

interface SecretRowProps {
  secret: AppSecret;
  value: string;
  isSending: boolean;
  onChange(value: string): void;
  onEnter(field: HTMLInputElement): void;
}

function SecretRow({ secret, value, isSending, onChange, onEnter }: SecretRowProps) {
  const say = useTranslate();
  const id = useId();
  const name = visibleLineOf(secret.name);
  return (
    <li>
      {secret.isSet ? <b>{name}</b> : <label htmlFor={id}>{name}</label>}
      {secret.description && <small>{visibleLineOf(secret.description)}</small>}
      {secret.isSet ? (
        <span className="tamb-app-secrets__state" role="status">
          <Icon name="check-circle" size="sm" aria-hidden />
          {say(text.arrived)}
        </span>
      ) : (
        <KitSecretInput
          id={id}
          secret={value}
          disabled={isSending}
          onSecretChange={onChange}
          onKeyDown={({ key, nativeEvent, currentTarget }) => {
            if (key === 'Enter' && !isComposingKey(nativeEvent)) onEnter(currentTarget);
          }}
        />
      )}
    </li>
  );
}
