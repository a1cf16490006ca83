import type { Skill } from '../../../contracts/coordinator/skill.ts';
import { BOT_CONTENT_REFUSALS } from '../../../contracts/host/botContents.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import { AgentPluginsMethods } from '../../../proto/duzaziru/v1/agent_plugins_pb.js';
import { SkillsAndTemplatesMethods } from '../../../proto/duzaziru/v1/skills_and_templates_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { type BotClientDeps, botClient } from '../clients/botClient.ts';
import { withRefusalCode } from '../clients/refusals.ts';
import { pluginsOf } from './pluginRecords.ts';

const ListsService = serviceOf('duzaziru.v1.OrvoBotService', SkillsAndTemplatesMethods);
const WritesService = serviceOf('duzaziru.v1.OrvoBotService', AgentPluginsMethods);

const refusing = withRefusalCode(BOT_CONTENT_REFUSALS.skill);

const listedSkillOf = ({ id, name, description, body, source }: Skill): Skill => ({
  id,
  name,
  description,
  body,
  source,
});

/** The skills that a Bot on the server carries for all its users, and the user's own library. */
export function createSkillsClient(deps: BotClientDeps) {
  const { service: lists, callOptions } = botClient(ListsService, deps);
  const { service: writes } = botClient(WritesService, deps);
  return {
    async listOfUser() {
      const { skills, heldOnBox } = await lists().listOrvoBotUserSkills({}, callOptions);
      return { skills: skills.map(listedSkillOf), heldOnBox };
    },
    listOfBot: async (agentId: string) =>
      (await lists().listOrvoBotAgentSkills({ agentId }, callOptions)).skills.map(listedSkillOf),
    add: async (skill: ArgsOf<'addOrvoBotAgentSkill'>) =>
      pluginsOf(await refusing(writes().addOrvoBotAgentSkill(withoutAbsent(skill), callOptions))),
    update: async (skill: ArgsOf<'updateOrvoBotAgentSkill'>) =>
      pluginsOf(await refusing(writes().updateOrvoBotAgentSkill(withoutAbsent(skill), callOptions))),
    remove: async (named: ArgsOf<'removeOrvoBotAgentSkill'>) =>
      pluginsOf(await refusing(writes().removeOrvoBotAgentSkill(named, callOptions))),
    makePrivate: async (named: ArgsOf<'makeOrvoBotAgentSkillPrivate'>) => ({
      skillId: (await refusing(writes().makeOrvoBotAgentSkillPrivate(named, callOptions))).skillId,
    }),
  };
}
