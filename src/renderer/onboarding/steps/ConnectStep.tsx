import { useEffect, useRef } from 'react';
import { ConnectorRowsContext } from '../../connectors/card/ConnectorCard.tsx';
import {
  ConnectorCardForKey,
  SuppliedConnectorsContext,
} from '../../connectors/chat-card/ConnectorCardForKey.tsx';
import { KitSurface } from '../../platform/app-kit/surface/KitSurface.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text as sharedText } from '../messages.ts';
import { text } from './messages.ts';
import { ScenePin, StepFooter, StepFrame } from '../step-frame/StepFrame.tsx';
import './connectStep.css';
import { useSuppliedConnectors } from './useSuppliedConnectors.ts';

const LIST_Y_PX = -36;

export interface ConnectStepProps {
  headingId: string;
  email: string | null;
  onForward: () => void;
  onBack: () => void;
}

export function ConnectStep({ headingId, email, onForward, onBack }: ConnectStepProps) {
  const say = useTranslate();
  const { connectors, isOutOfReach, problem } = useSuppliedConnectors(email);
  const connectedCount = [...(connectors?.values() ?? [])].filter(({ isConnected }) => isConnected).length;
  const forward = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    // A connector that is connected has no button left to hold the focus.
    if (connectedCount > 0 && document.activeElement === document.body) forward.current?.focus();
  }, [connectedCount]);
  const way =
    connectedCount > 0
      ? { forwardLabel: say(sharedText.continue) }
      : { forwardLabel: say(text.connectLater), forwardVariant: 'secondary' as const };
  return (
    <StepFrame
      headingId={headingId}
      title={say(text.connectTitle)}
      lead={say(text.connectLead)}
      footer={<StepFooter {...way} forwardRef={forward} {...{ onForward, onBack }} />}
    >
      <ScenePin y={LIST_Y_PX} pin="top" width={480} className="tamb-onboarding__connectors">
        {isOutOfReach || connectors?.size === 0 ? (
          <p role="status">{say(isOutOfReach ? text.connectUnread : text.connectNone)}</p>
        ) : (
          <SuppliedConnectorsContext value={connectors ?? NONE}>
            <ConnectorRowsContext value={true}>
              <KitSurface surface="elevated" aria-busy={!connectors}>
                <ul aria-labelledby={headingId}>
                  {connectors
                    ? [...connectors.keys()].map((connector) => (
                        <li key={connector}>
                          <ConnectorCardForKey offer={{ connector }} cardId="" agentId="" />
                        </li>
                      ))
                    : [0, 1, 2].map((row) => <li key={row} className="tamb-onboarding__connector-shape" />)}
                </ul>
              </KitSurface>
            </ConnectorRowsContext>
          </SuppliedConnectorsContext>
        )}
        {problem && (
          <p className="tamb-onboarding__problem" role="alert">
            {problem}
          </p>
        )}
      </ScenePin>
    </StepFrame>
  );
}

const NONE = new Map<string, never>();
