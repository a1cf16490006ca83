import { usePressGuard } from '../../../../foundation/page/pressGuard.ts';
import type { useCredentialConnection } from '../../../client/integrations/credentials/useCredentialConnection.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Button, type ButtonProps } from '../../../platform/ui-kit/buttons/Button.tsx';
import { text as sharedText } from '../messages.ts';
import { text } from './messages.ts';

interface LoginButtonProps extends Pick<ButtonProps, 'size' | 'autoFocus'> {
  connection: ReturnType<typeof useCredentialConnection>;
  /** The one to log in to again. */
  connectionId?: string | undefined;
}

/** Logs in at 1Password, on a page of its own. */
export function LoginButton({ connection, connectionId, ...button }: LoginButtonProps) {
  const say = useTranslate();
  const { attempt, isConnectingOAuth, isPending, connectOAuth, cancelOAuth } = connection;
  // In a chat, the button can appear under a pointer that is about to click something else.
  const { ref, accepts } = usePressGuard({ about: connectionId });
  const label = connectionId ? text.reconnect : attempt.kind === 'failed' ? text.retry : text.connect;
  return (
    <>
      <Button
        {...button}
        ref={ref}
        variant="primary"
        isPending={isConnectingOAuth}
        pendingLabel={say(text.connecting)}
        disabled={isPending && !isConnectingOAuth}
        onClick={(press) => accepts(press) && void connectOAuth(connectionId)}
      >
        {say(label)}
      </Button>
      {isConnectingOAuth && (
        <Button size={button.size} variant="ghost" onClick={() => void cancelOAuth()}>
          {say(sharedText.cancel)}
        </Button>
      )}
    </>
  );
}
