import { type ReactNode, use } from 'react';
import type { McpServerSummary } from '../../../contracts/host/connectors.ts';
import { codeHostName, isCodeHost } from '../../../foundation/model/connectors/codeHosts.ts';
import { accountKeyOf, connectorKeyOf } from '../../client/integrations/mcp/connectorKeys.ts';
import type { SignInHandoffEntry } from '../../client/integrations/mcp/signInHandoff.ts';
import { useListenerPlatformConnect } from '../../client/integrations/useListenerPlatformConnect.ts';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitLabelSwap } from '../../platform/app-kit/text/KitLabelSwap.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { Button, type ButtonProps } from '../../platform/ui-kit/buttons/Button.tsx';
import { ProgressRing } from '../../platform/ui-kit/status/ProgressRing.tsx';
import { text } from './messages.ts';
import { microsoftAccountChoiceOf } from './microsoftAccounts.ts';
import { PluginPageContext } from './pageContext.ts';
import type { AccountActions, AccountSignIn } from './pluginDetailProps.ts';

export type ConnectState = 'connect' | 'connecting' | 'connected' | 'checking' | 'open-settings';

function ConnectLabel({ state }: { state: ConnectState }) {
  const say = useTranslate();
  if (state !== 'checking') return say(text[state]);
  return (
    <>
      <ProgressRing decorative indeterminate size={10} />
      {say(text.connect)}
    </>
  );
}

interface ConnectButtonProps extends Omit<ButtonProps, 'isPending' | 'children'> {
  action?: ConnectState;
  isPending?: boolean;
  isChecking?: boolean;
}

/** Connects what needs no more than a press. */
export function ConnectButton({
  action = 'connect',
  isPending = false,
  isChecking = false,
  disabled = false,
  ...button
}: ConnectButtonProps) {
  const isBusy = isPending || isChecking;
  return (
    <Button size="sm" {...button} aria-busy={isBusy || undefined} disabled={disabled || isBusy}>
      <ConnectLabel state={isPending ? 'connecting' : isChecking ? 'checking' : action} />
    </Button>
  );
}

const SmallAction = (button: ButtonProps) => <Button size="sm" variant="secondary" {...button} />;

/** A sign-in that was begun and isn't over. */
const useSignInOf = (row: McpServerSummary): SignInHandoffEntry | undefined =>
  useStoreSelector(useClient().connectorSignIns.snapshots, (all) => all.get(connectorKeyOf(row)));

export type SignInState = 'idle' | 'waiting' | 'retry';
const signInStateOf = (signIn: SignInHandoffEntry | undefined): SignInState =>
  !signIn ? 'idle' : signIn.status === 'waiting' ? 'waiting' : 'retry';

interface StartButtonProps extends ButtonProps {
  server: McpServerSummary;
  isBusy: boolean;
  idleLabel?: string | undefined;
  /** The button is one of several, and is read with the name of what it connects. */
  isListed?: boolean | undefined;
  onStart(): void;
}

/**
 * While a sign-in waits in the browser, a press opens its page again. The button keeps its place at the end of the
 * line, since people press again until the page shows.
 */
export function SignInStartButton({
  server,
  isBusy,
  idleLabel,
  isListed,
  onStart,
  ...button
}: StartButtonProps) {
  const say = useTranslate();
  const { connectorSignIns } = useClient();
  const { connectVerb } = use(PluginPageContext);
  const signIn = useSignInOf(server);
  const state = signInStateOf(signIn);
  const isOpen = signIn?.status === 'waiting' || signIn?.status === 'openFailed';
  const idle = idleLabel ?? say(text[connectVerb]);
  const label = {
    idle,
    // A narrower button than the one that was pressed would leave "Cancel" under the pointer.
    waiting: <KitLabelSwap<SignInState> active="waiting" labels={{ idle, waiting: say(text.connecting) }} />,
    retry: say(text.retry),
  };
  return (
    <>
      {state === 'waiting' && (
        <Button
          size={button.size ?? 'sm'}
          variant="ghost"
          aria-label={say(text.cancelSignIn)}
          onClick={() => void connectorSignIns.cancel(server)}
        >
          {say(text.cancel)}
        </Button>
      )}
      <SmallAction
        {...button}
        disabled={isBusy}
        aria-label={isListed && state === 'idle' ? say(text.connectNamed, { name: server.name }) : undefined}
        title={state === 'waiting' ? say(text.openAgain) : undefined}
        onClick={() => {
          if (isOpen) connectorSignIns.reopen(server, onStart);
          else onStart();
        }}
      >
        {label[state]}
      </SmallAction>
    </>
  );
}

interface ServerSignInActionProps {
  server: McpServerSummary;
  isBusy: boolean;
  idleLabel?: string | undefined;
  isListed?: boolean;
  onSignIn(serverId: string): void;
}

/** The button that signs the row in, if it waits for that. */
export function ServerSignInAction({
  server,
  isBusy,
  idleLabel,
  isListed,
  onSignIn,
}: ServerSignInActionProps) {
  const say = useTranslate();
  const openComputer = use(ShellActionsContext)?.openComputer;
  if (server.status !== 'needsAuth') return null;
  if (server.statusDetail?.kind === 'sign_in_pending')
    return (
      openComputer && (
        <SmallAction disabled={isBusy} onClick={() => openComputer()}>
          {say(text.signInOnComputer)}
        </SmallAction>
      )
    );
  if (server.mivrenScmProvider)
    return <SourceControlConnect platform={server.mivrenScmProvider} name={server.name} isBusy={isBusy} />;
  return (
    <SignInStartButton {...{ server, isBusy, idleLabel, isListed }} onStart={() => onSignIn(server.id)} />
  );
}

/** The user's code is reached through their account here, and not by a sign-in of the server's. */
function SourceControlConnect({
  platform,
  name,
  isBusy,
}: {
  platform: string;
  name: string;
  isBusy: boolean;
}) {
  const say = useTranslate();
  const { attemptConnect, isPending, connectFailure } = useListenerPlatformConnect();
  const providerName = isCodeHost(platform) ? codeHostName(platform) : name;
  return (
    <>
      {connectFailure !== null && (
        <KitText role="alert" level="caption" color="red">
          {say(text.providerFailed, { providerName })}
        </KitText>
      )}
      <SmallAction isPending={isPending} disabled={isBusy} onClick={() => void attemptConnect(platform)}>
        {say(text.connectNamed, { name: providerName })}
      </SmallAction>
    </>
  );
}

interface ReconnectButtonProps {
  server: McpServerSummary;
  isBusy: boolean;
  onReconnect: AccountActions['reconnect'];
}

export function ReconnectButton({ server, isBusy, onReconnect }: ReconnectButtonProps) {
  const say = useTranslate();
  return (
    <SignInStartButton
      {...{ server, isBusy }}
      idleLabel={say(text.reconnect)}
      onStart={() => void onReconnect({ serverId: server.id, accountKey: accountKeyOf(server) })}
    />
  );
}

/** The label of the button that signs an account in. */
function useAccountConnectLabel(server: McpServerSummary): string {
  const say = useTranslate();
  const { connectVerb } = use(PluginPageContext);
  return say(microsoftAccountChoiceOf(server) ? text.connectWorkAccount : text[connectVerb]);
}

interface PersonalAccountProps {
  slots: readonly McpServerSummary[];
  isBusy: boolean;
  onSignIn(account: AccountSignIn): void;
}

/** Some of Microsoft's services also take a private account, which signs in elsewhere. */
export function MicrosoftPersonalAccountOption({ slots, isBusy, onSignIn }: PersonalAccountProps) {
  const say = useTranslate();
  const { offersPersonalAccount } = use(PluginPageContext);
  const slot = slots.find(
    (one) =>
      one.status === 'needsAuth' &&
      one.statusDetail?.kind !== 'sign_in_pending' &&
      microsoftAccountChoiceOf(one) === 'workOrPersonal',
  );
  if (!slot || !offersPersonalAccount) return null;
  return (
    <div className="tamb-setting-card" data-quiet>
      <Button
        variant="ghost"
        size="sm"
        disabled={isBusy}
        onClick={() =>
          onSignIn({ serverId: slot.id, accountKey: accountKeyOf(slot), microsoftAccountType: 'personal' })
        }
      >
        {say(text.usePersonalAccount)}
      </Button>
    </div>
  );
}

interface SlotActionsProps {
  slot: McpServerSummary;
  isBusy: boolean;
  /** The page's head already offers these actions. */
  isOwnedByHeader: boolean;
  children?: ReactNode;
  onSignIn(account: AccountSignIn): void;
}

export function SlotActions({ slot, isBusy, isOwnedByHeader, children, onSignIn }: SlotActionsProps) {
  const idleLabel = useAccountConnectLabel(slot);
  if (isOwnedByHeader) return null;
  return (
    <>
      {children}
      <ServerSignInAction
        {...{ server: slot, isBusy, idleLabel }}
        onSignIn={(serverId) => onSignIn({ serverId, accountKey: accountKeyOf(slot) })}
      />
    </>
  );
}
