import { useId } from 'react';
import { useClient } from '../../client/useClient.tsx';
import { useListenerPlatformConnect } from '../../client/integrations/useListenerPlatformConnect.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { ConnectorCard, ConnectorCardMedia } from '../card/ConnectorCard.tsx';
import { ConnectorPlatformGlyph } from '../card/ConnectorPlatformGlyph.tsx';
import { ConnectorCardFace } from '../chat-card/ConnectorCardFace.tsx';
import { ListenerHandoffNotice } from './ListenerHandoffNotice.tsx';
import { text } from './messages.ts';
import { signInProblemText } from './signInProblemText.ts';
import { type AwaitedPlatform, useAwaitedPlatform } from './useAwaitedPlatform.ts';

export interface ConnectCardProps {
  platform: string;
  displayName: string;
  iconId: string;
  subtitle?: string | undefined;
  isConnected: boolean;
  /** False until it is known whether the platform is connected. */
  isStatusKnown: boolean;
  isReadOnly: boolean;
  /** A wait for the platform that outlives the card's row. */
  keptWait: AwaitedPlatform | undefined;
  /** One of several cards to choose from, which share one text about what they are for. */
  isChoice?: boolean;
  /** In place of "Connect". */
  connectLabel?: string | undefined;
  /** The platform is already connected, but has to ask the user again. */
  isAgain?: boolean;
}

/** One platform to connect, from the question to the connection. */
export function ConnectCard({
  platform,
  displayName,
  iconId,
  subtitle,
  isConnected,
  isStatusKnown,
  isReadOnly,
  keptWait,
  connectLabel,
  isAgain = false,
  isChoice = false,
}: ConnectCardProps) {
  const texts = useTexts();
  const { say } = texts;
  const titleId = useId();
  const { signIns } = useClient().listenerIntegrations;
  const signIn = useStoreSelector(signIns, (all) => all.get(platform));
  const { attemptConnect, attemptReconnect, isPending, connectFailure } = useListenerPlatformConnect();
  const wait = useAwaitedPlatform(keptWait, () => isConnected);
  const isWaiting = wait.awaitedPlatform === platform;
  const connect = async () => {
    wait.onAwaitedPlatformChange(platform);
    const hasOpened = await (isAgain ? attemptReconnect : attemptConnect)(platform);
    if (!hasOpened) wait.onAwaitedPlatformChange(null);
  };
  const note =
    connectFailure !== null
      ? say(text.failed, { displayName })
      : signIn &&
        signIn !== 'waiting' &&
        signIn !== 'timedOut' &&
        signInProblemText(signIn, displayName, texts);
  const handoff = isWaiting && !isConnected && (
    <ListenerHandoffNotice displayName={displayName} onReopen={() => void connect()} />
  );
  const button = !isConnected && !isWaiting && !isReadOnly && (
    <Button
      variant={isChoice ? 'secondary' : 'primary'}
      disabled={!isStatusKnown}
      isPending={isPending}
      onClick={() => void connect()}
    >
      {connectLabel ?? say(text.connect)}
    </Button>
  );
  const detail = (!isConnected && !isWaiting && note) || subtitle;
  if (isChoice)
    return (
      <ConnectorCard
        media={
          <ConnectorCardMedia size={24}>
            <ConnectorPlatformGlyph platform={platform} />
          </ConnectorCardMedia>
        }
        name={displayName}
        titleId={titleId}
        subtitle={detail}
        isBusy={isPending}
        trailing={button}
      >
        {handoff}
      </ConnectorCard>
    );
  return (
    <ConnectorCardFace
      name={displayName}
      icon={{ iconId }}
      subtitle={detail}
      isConnected={isConnected}
      isBusy={isPending}
      note={handoff}
      actions={button}
    />
  );
}
