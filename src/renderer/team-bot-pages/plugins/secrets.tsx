import { useId, useState } from 'react';
import type { BotSecret } from '../../../contracts/host/botContents.ts';
import { NewSecretFields } from '../../bots/secrets/NewSecretFields.tsx';
import { useNewSecret } from '../../bots/secrets/useNewSecret.ts';
import { shownValueOf } from '../../client/reads/readView.tsx';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { canManageBot } from '../../client/team/teamBotRules.ts';
import { SecretTile } from '../../connectors/custom-server/teamBotParts.tsx';
import { useServerSecrets } from './useServerSecrets.ts';
import { KitDialogAction } from '../../platform/app-kit/dialog/actions.tsx';
import { InfoPaneRow } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useTexts, useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { SetupActions, SetupBody, SetupDialog, SetupHeader } from '../setup/dialogShell.tsx';
import { SetupSection } from '../setup/SetupSection.tsx';
import { WriteFailureNotice } from '../setup/WriteFailureNotice.tsx';
import { text } from './messages.ts';
import { useAskToRemove } from '../setup/useAskToRemove.ts';

type Secrets = NonNullable<ReturnType<typeof useServerSecrets>>;

export const sortedSecrets = (secrets: readonly BotSecret[], locale: string): BotSecret[] =>
  secrets.toSorted((one, other) => one.name.localeCompare(other.name, locale));

/** The names of a Bot's secrets. Their values never come back. */
export function TeamBotSecretsDialog({ agent, onClose }: { agent: AgentRow; onClose(): void }) {
  const say = useTranslate();
  const [isAdding, setAdding] = useState(false);
  const secrets = useServerSecrets(agent.serverId);
  const names = { botName: agent.name };
  return (
    <SetupDialog onClose={onClose}>
      {isAdding && secrets ? (
        <NewSecretPane agent={agent} secrets={secrets} onBack={() => setAdding(false)} />
      ) : (
        <>
          <SetupHeader title={say(text.secrets)} description={say(text.secretsLead, names)} />
          <SetupBody>
            <SecretsList agent={agent} secrets={secrets} onAdd={() => setAdding(true)} />
          </SetupBody>
        </>
      )}
    </SetupDialog>
  );
}

interface SecretsListProps {
  agent: AgentRow;
  secrets: Secrets | undefined;
  onAdd(): void;
}

export function SecretsList({ agent, secrets, onAdd }: SecretsListProps) {
  const { say, locale } = useTexts();
  const askToRemove = useAskToRemove(agent, text);
  if (!secrets) return null;
  const canManage = canManageBot(agent);
  const remove = async (name: string) => {
    if (await askToRemove(name)) secrets.remove(name);
  };
  const listOf = (found: readonly BotSecret[]) => (
    <SetupSection
      label={say(text.secrets)}
      emptyLabel={say(text.noSecrets)}
      rows={sortedSecrets(found, locale).map((secret) => (
        <InfoPaneRow
          key={secret.name}
          lead={<SecretTile name={secret.name} />}
          title={secret.name}
          meta={secret.description}
          trailing={
            canManage && (
              <IconButton
                icon="trash"
                variant="ghost"
                rounded
                disabled={secrets.isPending}
                aria-label={say(text.removeNamed, { name: secret.name })}
                onClick={() => void remove(secret.name)}
              />
            )
          }
        />
      ))}
    />
  );
  return (
    <>
      {secrets.secrets.row({ value: listOf, empty: listOf([]) })}
      <WriteFailureNotice failure={secrets.removeFailure} />
      {canManage && (
        <div>
          <Button leadingIcon="plus" disabled={!shownValueOf(secrets.secrets)} onClick={onAdd}>
            {say(text.addSecret)}
          </Button>
        </div>
      )}
    </>
  );
}

export function NewSecretPane(props: { agent: AgentRow; secrets: Secrets; onBack(): void }) {
  const { agent, secrets, onBack } = props;
  const say = useTranslate();
  const formId = useId();
  const taken = shownValueOf(secrets.secrets)?.map(({ name }) => name) ?? [];
  const secret = useNewSecret(agent.serverId ?? '', taken);
  const save = async () => {
    if ((await secret.save()) !== undefined) onBack();
  };
  return (
    <>
      <SetupHeader
        title={say(text.newSecret)}
        description={say(text.newSecretLead, { botName: agent.name })}
        back={{ onBack }}
      />
      <SetupBody>
        <form
          id={formId}
          className="tamb-setup-form"
          noValidate
          onSubmit={(event) => {
            event.preventDefault();
            reportOutcome('bot-secrets', save());
          }}
        >
          <NewSecretFields secret={secret} />
        </form>
      </SetupBody>
      <SetupActions>
        <KitDialogAction
          variant="ghost"
          disabled={secret.isPending}
          onClick={() => {
            secret.forget();
            onBack();
          }}
        >
          {say(text.cancel)}
        </KitDialogAction>
        <KitDialogAction type="submit" form={formId} variant="primary" isPending={secret.isPending}>
          {say(text.save)}
        </KitDialogAction>
      </SetupActions>
    </>
  );
}
