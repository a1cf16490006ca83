import { useState } from 'react';
import { useAction } from '../../client/actions/useAction.ts';
import { useClient } from '../../client/useClient.tsx';

export interface AgentVoiceWrite {
  pick(voiceId: string): void;
  saveSpeed(voiceSpeed: number): Promise<void>;
  /** Whether the save that ended last, of the voice or the speed, has failed. */
  hasFailed: boolean;
}

export function useAgentVoiceWrite(agentId: string): AgentVoiceWrite {
  const { setAgentVoice } = useClient().roster;
  const voice = useAction(setAgentVoice);
  const speed = useAction(setAgentVoice);
  const [last, setLast] = useState<'voice' | 'speed'>('voice');
  return {
    pick(voiceId) {
      void voice.attempt(agentId, { voiceId: voiceId || null }).then(() => setLast('voice'));
    },
    async saveSpeed(voiceSpeed) {
      await speed.attempt(agentId, { voiceSpeed });
      setLast('speed');
    },
    hasFailed: (last === 'voice' ? voice : speed).failure !== null,
  };
}
