import { usePressGuard } from '../../../foundation/page/pressGuard.ts';
import type { SignInHandoffEntry } from '../../client/integrations/mcp/signInHandoff.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { text } from './messages.ts';
import { CopyDetailsButton } from './pills.tsx';

interface SignInActionsProps {
  /** What the Bot gets when the button is pressed, even if no sign-in is needed. */
  offer: unknown;
  handoff: SignInHandoffEntry | undefined;
  isBusy: boolean;
  isRetry: boolean;
  /** What an administrator needs to know. */
  copyText: string | undefined;
  onConnect(): void;
  reopen(): void;
  cancel(): void;
}

export function SignInActions({
  offer,
  handoff,
  isBusy,
  isRetry,
  copyText,
  onConnect,
  reopen,
  cancel,
}: SignInActionsProps) {
  const { say } = useTexts();
  const { ref, accepts } = usePressGuard({ about: offer });
  const isWaiting = handoff?.status === 'waiting';
  if (copyText)
    return (
      <>
        <CopyDetailsButton details={copyText} />
        <Button variant="ghost" size="lg" isPending={isBusy} onClick={onConnect}>
          {say(text.tryAgain)}
        </Button>
      </>
    );
  return (
    <>
      <Button
        ref={ref}
        variant={isWaiting ? 'secondary' : 'primary'}
        isPending={isBusy || isWaiting}
        pendingLabel={say(text.connecting)}
        onClick={(press) => accepts(press) && (handoff?.status === 'openFailed' ? reopen : onConnect)()}
      >
        {say(handoff || isRetry ? text.retry : text.connect)}
      </Button>
      {isWaiting && (
        <>
          <Button variant="ghost" onClick={reopen}>
            {say(text.reopen)}
          </Button>
          <Button variant="ghost" onClick={cancel}>
            {say(text.cancel)}
          </Button>
        </>
      )}
    </>
  );
}
