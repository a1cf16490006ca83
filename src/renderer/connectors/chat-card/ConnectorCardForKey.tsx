import { createContext, type ReactNode, use } from 'react';
import type { HandoffStatus } from '../../client/integrations/mcp/signInHandoff.ts';
import { signInText } from '../../client/integrations/mcp/signInTexts.ts';
import type { IconReference } from '../../platform/brand-icons/resolver.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { ChatConnectorCard, type ChatConnectorCardProps } from './ChatConnectorCard.tsx';
import { ConnectorCardFace } from './ConnectorCardFace.tsx';
import { text } from './messages.ts';
import { NativeConnectorCard } from '../native/NativeConnectorCard.tsx';
import { nativePluginNamed } from '../../../foundation/model/connectors/nativePlugins.ts';
import { AccountPill } from './pills.tsx';

/** A connector that a screen knows all about, and connects in its own way. */
export interface SuppliedConnector extends IconReference {
  displayName: string;
  provenance?: 'official';
  isConnected: boolean;
  isBusy?: boolean;
  signIn?: HandoffStatus | undefined;
  /** Which account it is connected with. */
  account?: string | undefined;
  /** Shown until the sign-in has something to say. */
  description?: string;
  canAddAccount?: boolean;
  /** What can be asked of a Bot that has it. */
  suggestions?: readonly string[];
  toolCount?: number;
  /** There are more where it comes from. */
  canBrowseMore?: boolean;
  /** Called whatever the user presses. */
  onAction(): void;
}

export const SuppliedConnectorsContext = createContext<ReadonlyMap<string, SuppliedConnector>>(new Map());

/** The card of a supplied connector, or else the live one. */
export function ConnectorCardForKey(props: ChatConnectorCardProps): ReactNode {
  const { connector, reason } = props.offer;
  const supplied = use(SuppliedConnectorsContext).get(connector);
  if (supplied) return <FixedConnectorCard {...supplied} reason={reason} />;
  const native = nativePluginNamed(connector);
  return native ? (
    <NativeConnectorCard native={native} reason={reason} isReadOnly={props.isReadOnly === true} />
  ) : (
    <ChatConnectorCard {...props} />
  );
}

function FixedConnectorCard({ reason, ...connector }: SuppliedConnector & { reason: string | undefined }) {
  const texts = useTexts();
  const { say } = texts;
  const { displayName, iconId, iconUrl, provenance, isConnected, signIn, onAction } = connector;
  const {
    account,
    canAddAccount = false,
    canBrowseMore = false,
    suggestions = [],
    toolCount = 0,
  } = connector;
  const wish = reason ? say(text.wantsNamed, { displayName, reason }) : say(text.wantsIt);
  const description = connector.description ?? wish;
  const connectedAs = [account, toolCount > 0 && say(text.toolCount, { count: toolCount })]
    .filter(Boolean)
    .join(' · ');
  const action = signIn === 'waiting' ? text.reopen : signIn ? text.retry : text.add;
  return (
    <ConnectorCardFace
      name={displayName}
      icon={{ iconId, iconUrl }}
      {...{ provenance, isConnected }}
      subtitle={signIn ? signInText({ status: signIn }, texts) : (isConnected && connectedAs) || description}
      accounts={
        !isConnected &&
        suggestions.length > 0 &&
        suggestions.map((one) => <AccountPill key={one} label={one} onClick={onAction} />)
      }
      trailing={
        <Button isPending={connector.isBusy} pendingLabel={say(text.connecting)} onClick={onAction}>
          {say(action)}
        </Button>
      }
      actions={
        ((isConnected && canAddAccount) || canBrowseMore) && (
          <>
            {isConnected && canAddAccount && (
              <Button variant="ghost" leadingIcon="plus" onClick={onAction}>
                {say(text.addAccount)}
              </Button>
            )}
            {canBrowseMore && (
              <Button variant="ghost" onClick={onAction}>
                {say(text.browseMore)}
              </Button>
            )}
          </>
        )
      }
    />
  );
}
