import { useEffect } from 'react';
import { useLogGateExposure } from '../../client/experiments/featureGates.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { StageMessage, type StageMessageProps } from '../layout/StageMessage.tsx';
import { text } from '../messages.ts';

export interface RetrySurfaceProps extends StageMessageProps {
  isRetrying: boolean;
  onRetry(): void;
  retryLabel?: string;
}

/** For a view that can't be shown until something answers. */
export function RetrySurface({ isRetrying, onRetry, retryLabel, children, ...message }: RetrySurfaceProps) {
  const say = useTranslate();
  const logExposure = useLogGateExposure();
  // LATER(developer-tools): with this gate on, a button that opens the network debugger.
  useEffect(() => logExposure('orvo_bot_network_debugger'), [logExposure]);
  return (
    <StageMessage icon="plug-slash" {...message}>
      <Button isPending={isRetrying} onClick={onRetry}>
        {retryLabel ?? say(text.tryAgain)}
      </Button>
      {children}
    </StageMessage>
  );
}
