import {
  AgentsMethods,
  type OrvoBotAgentPreference,
  OrvoBotAgentPreferenceLayer,
} from '../../../proto/duzaziru/v1/agents_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { AgentPreferences } from '../../../contracts/host/methods/teamBots.ts';
import { type BotClientDeps, botClient } from './botClient.ts';

type Write = ArgsOf<'setOrvoBotAgentPreference'>;
type Layer = Write['layer'];

export interface AgentPreferenceClient {
  get(agentId: string): Promise<AgentPreferences>;
  /** Null goes back to the default. */
  set(write: Write): Promise<void>;
}

const PreferenceService = serviceOf('duzaziru.v1.OrvoBotService', AgentsMethods);

const LAYERS: Record<Layer, OrvoBotAgentPreferenceLayer> = {
  main: OrvoBotAgentPreferenceLayer.MAIN,
  executors: OrvoBotAgentPreferenceLayer.EXECUTORS,
};

export function createAgentPreferenceClient(deps: BotClientDeps): AgentPreferenceClient {
  const { service, callOptions } = botClient(PreferenceService, deps);
  return {
    async get(agentId) {
      const answer = await service().getOrvoBotAgentPreference({ agentId }, callOptions);
      return {
        isEnabled: answer.enabled,
        layers: (Object.keys(LAYERS) as Layer[]).filter((layer) => answer.layers.includes(LAYERS[layer])),
        main: recordOf(answer.preference),
        executors: recordOf(answer.executorPreference),
      };
    },
    async set({ agentId, layer, preference }) {
      await service().setOrvoBotAgentPreference(
        { agentId, layer: LAYERS[layer], ...(preference && { preference }) },
        callOptions,
      );
    },
  };
}

const recordOf = (preference: OrvoBotAgentPreference | undefined): Write['preference'] =>
  preference
    ? {
        id: preference.id,
        mode: preference.mode,
        params: preference.params.map(({ id, value }) => ({ id, value })),
      }
    : null;
