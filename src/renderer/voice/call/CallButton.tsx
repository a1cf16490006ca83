import { useAccessFlag } from '../../client/account/access.ts';
import { useAgentRow } from '../../client/roster/useAgentRow.ts';
import { useExposedGate } from '../../client/experiments/featureGates.ts';
import { TEAMMATE_CALLS_GATE } from '../../client/speech/calls/callees.ts';
import { VoiceCallPhases } from '../../client/speech/calls/callPhases.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { Tooltip } from '../../platform/ui-kit/floating/Tooltip.tsx';
import { text } from './messages.ts';
import { VoiceCallChip } from '../VoiceCallChip.tsx';
import { startCallWith } from './startCallWith.ts';

/** In the header of a chat: calls its Bot, or leads to the call that goes on with another. */
export function CallButton({ agentId, name }: { agentId: string; name: string }) {
  const texts = useTexts();
  const client = useClient();
  const call = useStore(client.voiceCalls.snapshots);
  const agent = useAgentRow(agentId);
  // Only another person's Bot waits for the gate.
  useExposedGate(TEAMMATE_CALLS_GATE, { isExposed: agent?.viewerIsOwner === false });
  // Read here so that the button follows it.
  const isHidden = useAccessFlag('speechUiHidden');
  const viewed = {
    agentId,
    canBeCalled: agent !== undefined && !isHidden && client.voiceCalls.canBeCalled(agent),
    isGroup: agent?.isGroup === true,
  };
  const label = texts.say(text.call, { name });
  switch (VoiceCallPhases.controlPresentation(call, viewed)) {
    case 'hidden':
      return null;
    case 'active':
      return call && <VoiceCallChip call={call} />;
    case 'idle':
      return (
        <Tooltip content={label}>
          <IconButton
            icon="phone"
            rounded
            size="lg"
            aria-label={label}
            onClick={() => void startCallWith(client, texts, { id: agentId, name })}
          />
        </Tooltip>
      );
  }
}
