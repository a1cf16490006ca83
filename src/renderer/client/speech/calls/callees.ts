import {
  DEFAULT_VOICE_LANGUAGE,
  DEFAULT_VOICE_SPEED,
  normalizeVoiceLanguage,
  normalizeVoiceSpeed,
} from '../../../../foundation/model/bots/voiceSettings.ts';
import { type AgentRow, canRename, isOwn, isServerHosted } from '../../roster/agentRow.ts';
import type { AccountMembers } from '../../account/accountModule.ts';
import type { RosterReader } from '../../roster/rosterStore.ts';
import { agentSessionIdOf } from '../../transcript/viewedSession.ts';
import type { CallVoice } from './line/voiceLine.ts';

/** A Bot as it is called. */
export interface CallTarget {
  agentId: string;
  agentName: string;
  agentDescription: string;
  isServerBot: boolean;
  /** The conversation to which the call belongs. `teammate`: the Bot is another person's. */
  thread: { kind: 'owner' | 'teammate'; sessionId: string };
  voice: CallVoice;
  offersVoiceSettings: boolean;
}

/** Who can be called, and put through to. */
export interface Callees {
  canBeCalled(agent: AgentRow): boolean;
  callee(agentId: string): CallTarget | null;
  transferTargets(fromAgentId: string): { agentId: string; name: string }[];
}

export const TEAMMATE_CALLS_GATE = 'tamb_team_bot_voice_available';
const TEAMMATE_SETTINGS_GATE = 'tamb_voice_call_settings_for_teammates';
const TRANSFER_GATE = 'tamb_voice_call_transfer';

/** Whether a call offers the settings of the Bot's voice, and the Bot may tell the caller to look there. */
export const offersVoiceSettings = (
  agent: AgentRow,
  experiments: { isGateOn(gate: string): boolean },
): boolean => canRename(agent) && (isOwn(agent) || experiments.isGateOn(TEAMMATE_SETTINGS_GATE));

const callVoiceOf = ({ voiceId, voiceSpeed, voiceLanguage }: Partial<AgentRow>): CallVoice => ({
  voiceId: voiceId || null,
  voiceSpeed: normalizeVoiceSpeed(voiceSpeed ?? DEFAULT_VOICE_SPEED),
  voiceLanguage: normalizeVoiceLanguage(voiceLanguage ?? DEFAULT_VOICE_LANGUAGE),
});

export function createCallees({
  accountAccess,
  roster,
  experiments,
}: {
  accountAccess: Pick<AccountMembers['accountAccess'], 'isSpeechHidden'>;
  roster: RosterReader;
  experiments: { isGateOn(gate: string): boolean; logGateExposure(gate: string): void };
}): Callees {
  const canBeCalled = (agent: AgentRow) =>
    !agent.isGroup &&
    !accountAccess.isSpeechHidden() &&
    (agent.viewerIsOwner !== false || experiments.isGateOn(TEAMMATE_CALLS_GATE));
  return {
    canBeCalled,
    callee(agentId) {
      const agent = roster.agentNow(agentId);
      if (!agent || !canBeCalled(agent)) return null;
      return {
        agentId,
        agentName: agent.name.trim() || 'Bot',
        agentDescription: agent.description,
        isServerBot: isServerHosted(agent),
        thread: {
          kind: agent.viewerIsOwner === false ? 'teammate' : 'owner',
          sessionId: agentSessionIdOf(agent),
        },
        voice: callVoiceOf(agent),
        offersVoiceSettings: offersVoiceSettings(agent, experiments),
      };
    },
    transferTargets(fromAgentId) {
      experiments.logGateExposure(TRANSFER_GATE);
      if (!experiments.isGateOn(TRANSFER_GATE)) return [];
      return roster.snapshots
        .get()
        .agents.rows.filter((agent) => agent.id !== fromAgentId && agent.name.trim() && canBeCalled(agent))
        .map(({ id, name }) => ({ agentId: id, name: name.trim() }));
    },
  };
}
