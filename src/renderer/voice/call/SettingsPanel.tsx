import type { AgentRow } from '../../client/roster/agentRow.ts';
import { VoiceSettingsSection } from '../settings/VoiceSettingsSection.tsx';

/** The Bot's voice, changed while it is heard. */
export const VoiceCallSettingsPanel = ({ agent }: { agent: AgentRow }) => (
  <div className="tamb-voice-call__settings" data-voice-call-settings>
    <VoiceSettingsSection agent={agent} layout="card" isVoiceInline />
  </div>
);
