import { useState } from 'react';
import { useTeamBotLogins } from '../../bots/manage/connectors/teamBotLogins.ts';
import {
  LoginRow,
  type LoginRequest,
  TeamBotLoginDialog,
} from '../../bots/manage/connectors/VaultLoginsSection.tsx';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { loginTitleOf } from '../../commerce/vault/logins/loginDisplay.ts';
import { InfoPaneRow } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTexts, useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { SetupSection } from '../setup/SetupSection.tsx';
import { text } from './messages.ts';

type VaultBot = Pick<AgentRow, 'name' | 'serverId'>;

/** Leads to a team Bot's vault, and names what is in it. Draws nothing for a Bot without one. */
export function VaultRow({ agent, onOpen }: { agent: VaultBot; onOpen(): void }) {
  const { say, locale } = useTexts();
  const rowOf = (meta?: string) => (
    <InfoPaneRow
      lead={<Icon name="vault" />}
      title={say(text.vault)}
      meta={meta}
      end="chevron"
      paneKey="vault"
      onOpen={onOpen}
    />
  );
  return useTeamBotLogins(agent).row({
    loading: rowOf(),
    value: (logins) =>
      rowOf(
        logins.length === 0
          ? say(text.empty)
          : new Intl.ListFormat(locale, { type: 'unit', style: 'short' }).format(logins.map(loginTitleOf)),
      ),
  });
}

/** The logins of a team Bot, with all that can be done to them. */
export function VaultPane({ agent }: { agent: VaultBot }) {
  const say = useTranslate();
  const [request, setRequest] = useState<LoginRequest | null>(null);
  const empty = <SetupSection emptyLabel={say(text.empty)} rows={[]} />;
  return (
    <>
      <KitText as="p" level="body2" color="secondary">
        {say(text.lead, { botName: agent.name })}
      </KitText>
      <div>
        <Button size="sm" leadingIcon="plus" onClick={() => setRequest({ kind: 'new' })}>
          {say(text.add)}
        </Button>
      </div>
      {useTeamBotLogins(agent).panel({
        empty,
        value: (logins) => (
          <SetupSection
            label={say(text.vault)}
            emptyLabel={say(text.empty)}
            rows={logins.map((login) => (
              <LoginRow
                key={login.id}
                {...{ agent, login }}
                onEdit={() => setRequest({ kind: 'edit', login })}
              />
            ))}
          />
        ),
      })}
      {request && <TeamBotLoginDialog {...{ agent, request }} onClose={() => setRequest(null)} />}
    </>
  );
}
