import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { WireVoiceSettings } from '../../../foundation/model/bots/voiceSettings.ts';
import { AgentStateMethods } from '../../../proto/duzaziru/v1/agent_state_pb.js';
import { AgentsMethods, type OrvoBotAgent } from '../../../proto/duzaziru/v1/agents_pb.js';
import { RoomsMethods } from '../../../proto/duzaziru/v1/rooms_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { type BotClientDeps, botClient, requireField } from './botClient.ts';

type SidebarState = Partial<
  Record<'markRead' | 'markUnread' | 'hiddenFromSidebar' | 'notifyOnUpdatesEnabled', boolean>
>;

/** Changes a Bot or a group chat that lives on the server. */
export interface AgentEditsClient {
  /** What is left out keeps its value. */
  update(change: ArgsOf<'updateOrvoBotAgent'>): Promise<OrvoBotAgent>;
  setVoice(id: string, voice: WireVoiceSettings): Promise<OrvoBotAgent>;
  setDraftingDisabled(id: string, disabled: boolean): Promise<void>;
  /** Answers with the time of the state that holds the change. */
  setSidebarState(agentId: string, state: SidebarState): Promise<number | null>;
  setRoomMembers(agentId: string, memberAgentIds: string[]): Promise<OrvoBotAgent>;
  addRoomPeople(agentId: string, userIds: number[]): Promise<void>;
  removeRoomPeople(agentId: string, userIds: number[]): Promise<void>;
  remove(id: string): Promise<void>;
}

const EditsService = serviceOf('duzaziru.v1.OrvoBotService', AgentsMethods, AgentStateMethods, RoomsMethods);

export function createAgentEditsClient(deps: BotClientDeps): AgentEditsClient {
  const { service, callOptions } = botClient(EditsService, deps);
  return {
    async update({ serverId: id, avatarPngBase64, ...profile }) {
      const request = { id, ...profile, avatarChange: avatarChangeOf(avatarPngBase64), partialUpdate: true };
      const { agent } = await service().updateOrvoBotAgent(request, callOptions);
      return requireField('UpdateOrvoBotAgent', 'agent', agent);
    },
    async setVoice(id, voice) {
      const { agent } = await service().setOrvoBotAgentVoice({ id, ...voice }, callOptions);
      return requireField('SetOrvoBotAgentVoice', 'agent', agent);
    },
    async setDraftingDisabled(id, disabled) {
      await service().setOrvoBotAgentDraftingDisabled({ id, disabled }, callOptions);
    },
    async setSidebarState(agentId, change) {
      const { state } = await service().setOrvoBotAgentClientState({ agentId, ...change }, callOptions);
      return state?.updatedAtMs ? Number(state.updatedAtMs) : null;
    },
    async setRoomMembers(agentId, memberAgentIds) {
      const { agent } = await service().setOrvoBotRoomMembers({ agentId, memberAgentIds }, callOptions);
      return requireField('SetOrvoBotRoomMembers', 'agent', agent);
    },
    async addRoomPeople(agentId, userIds) {
      await service().addOrvoBotRoomPeople({ agentId, userIds }, callOptions);
    },
    async removeRoomPeople(agentId, userIds) {
      await service().removeOrvoBotRoomPeople({ agentId, userIds }, callOptions);
    },
    async remove(id) {
      await service().deleteOrvoBotAgent({ id }, callOptions);
    },
  };
}

function avatarChangeOf(pngBase64: string | null | undefined) {
  if (pngBase64 === undefined) return { case: undefined };
  if (pngBase64 === null) return { case: 'clearAvatar', value: {} } as const;
  return { case: 'avatarDataUrl', value: `data:image/png;base64,${pngBase64}` } as const;
}
