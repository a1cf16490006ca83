import { useState } from 'react';
import { useExposedGate } from '../../client/experiments/featureGates.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { NETWORK_DEBUGGER_GATE, NetworkDebugger } from '../../connection-check/NetworkDebugger.tsx';
import { StageMessage, type StageMessageProps } from '../layout/StageMessage.tsx';
import { text } from './messages.ts';

export interface RetrySurfaceProps extends StageMessageProps {
  isRetrying: boolean;
  onRetry(): void;
  retryLabel?: string;
}

/** For a view that can't be shown until something answers. */
export function RetrySurface({ isRetrying, onRetry, retryLabel, children, ...message }: RetrySurfaceProps) {
  const say = useTranslate();
  const hasDebugger = useExposedGate(NETWORK_DEBUGGER_GATE);
  const [isDebugging, setDebugging] = useState(false);
  return (
    <StageMessage icon="plug-slash" {...message}>
      <Button isPending={isRetrying} onClick={onRetry}>
        {retryLabel ?? say(text.tryAgain)}
      </Button>
      {hasDebugger && <Button onClick={() => setDebugging(true)}>{say(text.networkDebugger)}</Button>}
      {children}
      {hasDebugger && isDebugging && <NetworkDebugger onClose={() => setDebugging(false)} />}
    </StageMessage>
  );
}
