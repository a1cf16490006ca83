import { ConnectorRowsContext } from '../../connectors/card/ConnectorCard.tsx';
import {
  ConnectorCardForKey,
  SuppliedConnectorsContext,
} from '../../connectors/chat-card/ConnectorCardForKey.tsx';
import { KitSurface } from '../../platform/app-kit/surface/KitSurface.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from '../messages.ts';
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
  const { connectors, problem } = useSuppliedConnectors(email);
  const isAnyConnected = [...(connectors?.values() ?? [])].some(({ isConnected }) => isConnected);
  const way = isAnyConnected
    ? { forwardLabel: say(text.continue) }
    : { forwardLabel: say(text.connectLater), forwardVariant: 'ghost' as const };
  return (
    <StepFrame
      headingId={headingId}
      title={say(text.connectTitle)}
      lead={say(text.connectLead)}
      footer={<StepFooter {...way} {...{ onForward, onBack }} />}
    >
      <ScenePin y={LIST_Y_PX} pin="top" width={480} className="tamb-onboarding__connectors">
        {connectors?.size === 0 ? (
          <p>{say(text.connectNone)}</p>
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
