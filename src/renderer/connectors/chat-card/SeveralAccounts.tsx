import { type ReactNode, useState } from 'react';
import { normalizeMcpAccountKey } from '../../../foundation/model/connectors/mcpAccountKey.ts';
import { accountKeyOf } from '../../client/integrations/mcp/connectorKeys.ts';
import { useClient } from '../../client/useClient.tsx';
import { isComposingKey } from '../../platform/input/composingKey.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { type ConnectionChoice, connectionChoiceLabel } from '../connectionChoices.ts';
import { AccountLabelForm } from './AccountLabelForm.tsx';
import type { AccountPillItem } from './accountPills.ts';
import { ConnectorCardFace } from './ConnectorCardFace.tsx';
import { text } from './messages.ts';
import { AccountPill, AdminHelpNote, connectorFailureCopyText, FailurePill, waitingGlyph } from './pills.tsx';
import { useConnectFromCard } from './useConnectFromCard.ts';

type Face = Pick<Parameters<typeof ConnectorCardFace>[0], 'name' | 'icon' | 'provenance'>;

interface SeveralAccountsProps {
  face: Face;
  /** The Bot's name. */
  bot: string;
  subtitle: ReactNode;
  accounts: readonly AccountPillItem[];
  /** Set where the accounts are ways to the same private network. */
  choices: readonly ConnectionChoice[] | undefined;
  isReadOnly: boolean;
  connect: ReturnType<typeof useConnectFromCard>;
  start(account: AccountPillItem): void;
}

/** A press signs an account in. A further account gets a name first. */
export function SeveralAccounts({
  face,
  bot,
  subtitle,
  accounts,
  choices = [],
  isReadOnly,
  connect,
  start,
}: SeveralAccountsProps) {
  const texts = useTexts();
  const { say } = texts;
  const [newName, setNewName] = useState<string | null>(null);
  const { connectorSignIns, accountNames } = useClient();
  const [first] = accounts;
  const key = normalizeMcpAccountKey(newName ?? '');
  const isTaken = accounts.some(({ row }) => accountKeyOf(row) === key);
  const addAccount = () => {
    if (!first) return;
    accountNames.note(first.row.serverIdentifier, newName ?? '');
    connect.authorizeFromCard({ row: first.row, accountKey: key });
    setNewName(null);
  };
  if (newName !== null)
    return (
      <ConnectorCardFace
        {...face}
        subtitle={say(text.nameAccount, { bot })}
        note={
          <AccountLabelForm
            value={newName}
            isBusy={connect.isBusy}
            canSubmit={key !== '' && !isTaken}
            onChange={setNewName}
            onSubmit={addAccount}
            onKeyDown={(event) => {
              if (event.key === 'Escape' && !isComposingKey(event.nativeEvent)) setNewName(null);
            }}
          />
        }
      />
    );
  const pillOf = (account: AccountPillItem) => {
    const { row, detail, isConnected, isDefault, handoff } = account;
    const choice = choices.find(({ server }) => server === row);
    const named =
      choice &&
      connectionChoiceLabel(texts, { choice, choices, failureDetail: handoff?.failureDetail, isConnected });
    const label = named?.label ?? account.label;
    const statusLabel = named?.held?.label ?? account.statusLabel;
    const isWaiting = handoff?.status === 'waiting' || row.status === 'initializing';
    const isHeld = named?.held !== undefined || row.status === 'disabledByTeamAdminPolicy';
    return (
      <AccountPill
        key={account.key}
        label={label}
        detail={isConnected ? (isDefault ? say(text.default) : detail) : !isWaiting && statusLabel}
        glyph={isConnected ? { name: 'check', tone: 'green' } : waitingGlyph(isWaiting)}
        isBusy={connect.busyRow === row}
        disabled={isReadOnly || isHeld}
        title={named?.held?.detail || named?.note}
        {...(!isConnected && { 'aria-label': say(text.signInTo, { account: label }) })}
        onClick={() => {
          if (isConnected) return;
          if (isWaiting) connectorSignIns.reopen(row, () => start(account));
          else start(account);
        }}
      />
    );
  };
  const failurePillOf = ({ key, label, handoff }: AccountPillItem) => {
    const failure = handoff?.failureDetail || (handoff?.adminBlock && say(text.adminHelp));
    return (
      failure && (
        <FailurePill
          key={`failure of ${key}`}
          failure={say(text.failedAccount, { account: label, failure })}
          copyText={connectorFailureCopyText(handoff, face.name, texts)}
        />
      )
    );
  };
  return (
    <ConnectorCardFace
      {...face}
      subtitle={subtitle}
      note={
        accounts.some(({ handoff }) => handoff?.adminBlock) && <AdminHelpNote reason={say(text.adminHelp)} />
      }
      accounts={
        <>
          {accounts.map(pillOf)}
          {accounts.map(failurePillOf)}
          {!isReadOnly && !first?.row.singleAccount && (
            <Button variant="ghost" size="sm" leadingIcon="plus" onClick={() => setNewName('')}>
              {say(text.addAccount)}
            </Button>
          )}
        </>
      }
    />
  );
}
