import { useId, useState } from 'react';
import type { VaultCredential } from '../../../../contracts/host/vault.ts';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { loginHostOf, loginTitleOf } from '../../../commerce/vault/logins/loginDisplay.ts';
import { useLoginVault } from '../../../commerce/vault/logins/loginVault.ts';
import { SiteMark } from '../../../commerce/vault/logins/SiteMark.tsx';
import { VaultLoginDialog } from '../../../commerce/vault/logins/VaultLoginDialog.tsx';
import { KitMenu } from '../../../platform/app-kit/floating/KitMenu.tsx';
import { InfoPaneRow } from '../../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { InfoPaneCardList, InfoPaneSection } from '../../../platform/app-kit/info-pane/sections.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { AddButton, EmptyCard } from './ConnectorsSection.tsx';
import { text } from './messages.ts';
import { loginOwnerOf, useTeamBotLogins } from './teamBotLogins.ts';

export type LoginRequest = { kind: 'new' } | { kind: 'edit'; login: VaultCredential };

/** The websites at which a team Bot can sign in. No password ever leaves its vault. */
export function VaultLoginsSection({ agent }: { agent: AgentRow }) {
  const say = useTranslate();
  const headingId = useId();
  const read = useTeamBotLogins(agent);
  const [request, setRequest] = useState<LoginRequest | null>(null);
  const empty = (
    <EmptyCard icon="vault" title={say(text.noLogins)} meta={say(text.noLoginsMeta, { name: agent.name })} />
  );
  return (
    <InfoPaneSection
      heading={say(text.vaultLogins)}
      headingId={headingId}
      headingTrailing={<AddButton label={say(text.addLogin)} onAdd={() => setRequest({ kind: 'new' })} />}
    >
      {read.row({
        empty,
        value: (logins) =>
          logins.length === 0 ? (
            empty
          ) : (
            <InfoPaneCardList labelledBy={headingId}>
              {logins.map((login) => (
                <LoginRow
                  key={login.id}
                  {...{ agent, login }}
                  onEdit={() => setRequest({ kind: 'edit', login })}
                />
              ))}
            </InfoPaneCardList>
          ),
      })}
      {request && <TeamBotLoginDialog {...{ agent, request }} onClose={() => setRequest(null)} />}
    </InfoPaneSection>
  );
}

interface LoginRowProps {
  agent: Pick<AgentRow, 'name' | 'serverId'>;
  login: VaultCredential;
  onEdit(): void;
}

export function LoginRow({ agent, login, onEdit }: LoginRowProps) {
  const say = useTranslate();
  const { confirmRemoval } = useLoginVault(loginOwnerOf(agent));
  return (
    <InfoPaneRow
      lead={<SiteMark host={loginHostOf(login)} variant="tile" />}
      title={loginTitleOf(login)}
      meta={login.username}
      paneKey={`vault-${login.id}`}
      onOpen={onEdit}
      actions={
        <>
          <KitMenu.Item leading={<Icon name="pencil" />} onSelect={onEdit}>
            {say(text.edit)}
          </KitMenu.Item>
          <KitMenu.Item
            tone="danger"
            leading={<Icon name="trash" />}
            onSelect={() => void confirmRemoval(login)}
          >
            {say(text.remove)}
          </KitMenu.Item>
        </>
      }
    />
  );
}

interface TeamBotLoginDialogProps {
  agent: Pick<AgentRow, 'name' | 'serverId'>;
  request: LoginRequest;
  onClose(): void;
}

/** Writes to the Bot's vault, and not to that of the person. */
export const TeamBotLoginDialog = ({ agent, request, onClose }: TeamBotLoginDialogProps) => (
  <VaultLoginDialog
    credential={request.kind === 'edit' ? request.login : null}
    owner={loginOwnerOf(agent)}
    startsInForm={request.kind === 'edit'}
    onClose={onClose}
  />
);
