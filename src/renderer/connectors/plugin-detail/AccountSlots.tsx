import { type ReactNode, useState } from 'react';
import type { McpServerSummary } from '../../../contracts/host/connectors.ts';
import { normalizeMcpAccountKey } from '../../../foundation/model/connectors/mcpAccountKey.ts';
import { accountKeyOf } from '../../client/integrations/mcp/connectorKeys.ts';
import { mcpStatusText, signInRefusalText } from '../../client/integrations/mcp/connectorTexts.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { isComposingKey } from '../../platform/input/composingKey.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { SettingLine } from '../../settings-rows/SettingLine.tsx';
import { AccountLabelForm } from '../chat-card/AccountLabelForm.tsx';
import { type AccountPillItem, accountPillsOf } from '../chat-card/accountPills.ts';
import '../chat-card/chatCard.css';
import { useSignInState } from '../sign-in/useSignInState.ts';
import { ConnectorEnableToggle } from './ConnectorEnableToggle.tsx';
import { text } from './messages.ts';
import type { AccountActions } from './pluginDetailProps.ts';
import { AccountRemoval } from './RemoveAccountButton.tsx';
import { MicrosoftPersonalAccountOption, ReconnectButton, SlotActions } from './signIn.tsx';

export interface AccountSlotsProps {
  pluginTitle: string;
  slots: readonly McpServerSummary[];
  isBusy: boolean;
  accountActions: AccountActions;
  /** The account that the page's head signs in. */
  headerSlot?: McpServerSummary | undefined;
  /** Whether Bots use this account unless told otherwise. Only set where the user may choose it. */
  isDefaultSlot?: (slot: McpServerSummary) => boolean;
  /** Null for a slot that can't become the default. */
  makeDefault?: (slot: McpServerSummary) => (() => void) | null;
}

const isConnectedCodeHost = ({ mivrenScmProvider, status }: McpServerSummary): boolean =>
  mivrenScmProvider !== undefined && status === 'connected';

/** Whether somebody is signed in there who could sign out. */
const holdsAccount = (slot: McpServerSummary): boolean =>
  slot.accounts?.some((account) => account.hasToken && accountKeyOf(account) === accountKeyOf(slot)) ??
  slot.hasDefaultSlotToken === true;

const takesSeveral = (slot: McpServerSummary) =>
  slot.transport === 'http' && !slot.singleAccount && slot.servedBy !== 'orvo' && !slot.mivrenScmProvider;

/** The accounts of a connector, each with what can be done about it. */
export function AccountSlots(props: AccountSlotsProps) {
  const { slots, isBusy, accountActions } = props;
  const { say } = useTexts();
  const { connectorSignIns, accountNames } = useClient();
  const signIns = useStore(connectorSignIns.snapshots);
  const accounts = accountPillsOf(slots, signIns, say, useStore(accountNames.snapshots));
  const canAdd = slots.find((slot) => takesSeveral(slot) && holdsAccount(slot));
  return (
    <div className="tamb-settings-section__card">
      {accounts.map((account) => (
        <AccountSlot key={account.key} {...props} account={account} isAlone={accounts.length === 1} />
      ))}
      {canAdd && (
        <AddAccount
          isBusy={isBusy}
          takenKeys={accounts.map(({ row }) => accountKeyOf(row))}
          onAdd={(accountKey, name) => {
            accountNames.note(canAdd.serverIdentifier, name);
            void accountActions.signIn({ serverId: canAdd.id, accountKey });
          }}
        />
      )}
      <MicrosoftPersonalAccountOption
        {...{ slots, isBusy }}
        onSignIn={(account) => void accountActions.signIn(account)}
      />
    </div>
  );
}

function AccountSlot({
  account: { row, label, detail, isDefault },
  slots,
  isAlone,
  pluginTitle,
  isBusy,
  accountActions,
  headerSlot,
  isDefaultSlot: isChosen,
  makeDefault,
}: AccountSlotsProps & { account: AccountPillItem; isAlone: boolean }) {
  const texts = useTexts();
  const { say } = texts;
  const isDefaultSlot = isChosen ? isChosen(row) : isDefault && !isAlone;
  const isBroken = row.status === 'error';
  const isNamed = !isAlone || holdsAccount(row);
  const signIn = useSignInState(row);
  const { connectorSignIns } = useClient();
  const isListed = slots.includes(row);
  const offerDefault = isDefaultSlot ? null : makeDefault?.(row);

  let state: ReactNode = detail;
  if (signIn) state = signIn.isWaiting ? signIn.text : <Warning>{signIn.text}</Warning>;
  else if (row.disabledByUser && row.status !== 'disabledByTeamAdminPolicy') state = say(text.off);
  else if (row.status === 'needsAuth')
    state = <Warning>{mcpStatusText(row.statusDetail, texts) ?? say(text.signedOut)}</Warning>;
  else if (row.status === 'needsGrant')
    state = <Warning>{signInRefusalText(row.name, { kind: 'grant_required' }, texts)}</Warning>;
  else if (row.status === 'initializing') state = say(text.starting);
  else if (row.status !== 'connected')
    state = <Warning>{mcpStatusText(row.statusDetail, texts) ?? say(text.notConnected)}</Warning>;
  else if (isDefaultSlot) state = say(text.usedByDefault);
  else if (!isNamed) state = say(text.connected);
  return (
    <SettingLine label={<bdi>{isNamed ? label : row.name}</bdi>} description={state}>
      {offerDefault && (
        <Button size="sm" variant="ghost" disabled={isBusy} onClick={offerDefault}>
          {say(text.makeDefault)}
        </Button>
      )}
      {row.servedBy === 'orvo' && <ConnectorEnableToggle server={row} />}
      <SlotActions
        slot={row}
        isBusy={isBusy}
        isOwnedByHeader={row === headerSlot}
        onSignIn={(account) => void accountActions.signIn(account)}
      >
        {isBroken && holdsAccount(row) && (
          <ReconnectButton server={row} isBusy={isBusy} onReconnect={accountActions.reconnect} />
        )}
      </SlotActions>
      {(isListed ? holdsAccount(row) || isConnectedCodeHost(row) : !signIn?.isWaiting) && (
        <AccountRemoval
          pluginTitle={pluginTitle}
          accountLabel={isAlone ? undefined : label}
          kind={
            row.singleAccount || row.servedBy === 'orvo' || row.mivrenScmProvider ? 'disconnect' : 'remove'
          }
          isBusy={isBusy}
          remove={() =>
            // An unlisted account is only a sign-in that has failed.
            isListed
              ? accountActions.removeAccount({ serverId: row.id, accountKey: accountKeyOf(row) })
              : connectorSignIns.cancel(row)
          }
        />
      )}
    </SettingLine>
  );
}

const Warning = ({ children }: { children: ReactNode }) => (
  <KitText level="label" color="yellow">
    {children}
  </KitText>
);

interface AddAccountProps {
  isBusy: boolean;
  takenKeys: readonly string[];
  onAdd(accountKey: string, name: string): void;
}

/** A further account gets a name first, by which Bots tell it from the others. */
function AddAccount({ isBusy, takenKeys, onAdd }: AddAccountProps) {
  const { say } = useTexts();
  const [name, setName] = useState<string | null>(null);
  const key = normalizeMcpAccountKey(name ?? '');
  return (
    <div className="tamb-setting-card" data-quiet>
      {name === null ? (
        <Button variant="ghost" leadingIcon="plus" disabled={isBusy} onClick={() => setName('')}>
          {say(text.addAccount)}
        </Button>
      ) : (
        <AccountLabelForm
          isLabelled
          value={name}
          isBusy={isBusy}
          canSubmit={key !== '' && !takenKeys.includes(key)}
          onChange={setName}
          onSubmit={() => {
            onAdd(key, name);
            setName(null);
          }}
          onKeyDown={(event) => {
            if (event.key !== 'Escape' || isComposingKey(event.nativeEvent)) return;
            event.stopPropagation();
            setName(null);
          }}
        />
      )}
    </div>
  );
}
