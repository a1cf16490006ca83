import type { HandlerContext } from '@connectrpc/connect';
import { skillFrontMatterValue } from '../../foundation/model/bots/skillFrontMatter.ts';
import { AgentPluginsMethods } from '../../proto/duzaziru/v1/agent_plugins_pb.js';
import { SkillsAndTemplatesMethods } from '../../proto/duzaziru/v1/skills_and_templates_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { receivePrompt } from '../conversations/prompts.ts';
import { checkedCommands } from '../gateway/command.ts';
import type { CloudParts } from '../parts.ts';
import { requireBotFor } from '../sharing/botAccess.ts';
import { Refused } from '../world/refused.ts';
import { requireIn, takeFrom, tellUsers } from './contentAccess.ts';
import { usableSkillsOf } from './pluginMethods.ts';
import { addSkill, botSkillsOf, isNamed, refuseTakenName, userSkillsOf } from './skills.ts';

function managedSkillsOf(context: HandlerContext, agentId: string) {
  const { owner, bot } = requireBotFor(callerOf(context), agentId, 'manage');
  return botSkillsOf(owner, bot.id);
}

function changed(context: HandlerContext, agentId: string) {
  tellUsers(context, agentId, 'bot-skills-changed');
  return {};
}

export const skillMethods = [
  backendMethods('OrvoBotService', SkillsAndTemplatesMethods, {
    listOrvoBotUserSkills: (_, context) => ({ skills: userSkillsOf(callerOf(context)) }),
    listOrvoBotAgentSkills({ agentId }, context) {
      const { owner, bot } = requireBotFor(callerOf(context), agentId, 'use');
      return { skills: usableSkillsOf(owner, bot.id) };
    },
  }),
  backendMethods('OrvoBotService', AgentPluginsMethods, {
    addOrvoBotAgentSkill({ agentId, content: body, ...given }, context) {
      const name = given.name ?? skillFrontMatterValue(body, 'name');
      const description = given.description ?? skillFrontMatterValue(body, 'description');
      addSkill(managedSkillsOf(context, agentId), { name, description, body }, 'bot');
      return changed(context, agentId);
    },
    updateOrvoBotAgentSkill({ agentId, name, description, content }, context) {
      const skill = requireIn(managedSkillsOf(context, agentId), (one) => one.name === name);
      Object.assign(skill, { description: description ?? skill.description, body: content });
      return changed(context, agentId);
    },
    removeOrvoBotAgentSkill({ agentId, name }, context) {
      takeFrom(managedSkillsOf(context, agentId), (skill) => skill.name === name);
      return changed(context, agentId);
    },
    makeOrvoBotAgentSkillPrivate({ agentId, name }, context) {
      const skills = managedSkillsOf(context, agentId);
      const skill = requireIn(skills, (one) => one.name === name);
      const library = userSkillsOf(callerOf(context));
      // A skill that the Bot got from the library is still there.
      const original = library.find((own) => isNamed(name)(own) && own.body === skill.body);
      const { id } = original ?? addSkill(library, skill, 'user');
      takeFrom(skills, (one) => one === skill);
      return { ...changed(context, agentId), skillId: id };
    },
  }),
];

export const skillCommands = ({ clock }: CloudParts) =>
  checkedCommands({
    getAgentWorkflows: (_, { account }) => userSkillsOf(account),
    createAgentWorkflow({ spec }, { account }) {
      addSkill(userSkillsOf(account), spec, 'user');
      return userSkillsOf(account);
    },
    updateAgentWorkflow({ workflowId, spec }, { account }) {
      const skills = userSkillsOf(account);
      const skill = requireIn(skills, ({ id }) => id === workflowId);
      refuseTakenName(
        skills.filter((other) => other !== skill),
        spec.name,
      );
      Object.assign(skill, spec);
      return skills;
    },
    deleteAgentWorkflow({ workflowId }, { account }) {
      takeFrom(userSkillsOf(account), ({ id }) => id === workflowId);
      return userSkillsOf(account);
    },
    runAgentWorkflowNow({ id: agentId, workflowId, clientNonce }, { account, conversation }) {
      const { name } = requireIn(
        [...usableSkillsOf(account, agentId), ...userSkillsOf(account)],
        ({ id }) => id === workflowId,
      );
      const prompt = { agentId, sessionId: '', clientNonce, text: `Use the skill “${name}”.` };
      const receipt = receivePrompt(
        { ...prompt, attachmentPaths: [], attachmentNames: [] },
        conversation,
        clock,
      );
      if (receipt.kind === 'refused') throw new Refused('invalid', receipt.message, receipt.failureCode);
      if (receipt.kind === 'accepted') receipt.begin();
      return null;
    },
    importAgentWorkflowText({ markdown: body }, { account }) {
      const [name, description] = [
        skillFrontMatterValue(body, 'name'),
        skillFrontMatterValue(body, 'description'),
      ];
      return addSkill(userSkillsOf(account), { name, description, body }, 'user');
    },
    importAgentWorkflowUrl() {
      throw new Refused('invalid', 'This box fetches nothing from other sites.');
    },
    // No plugin of this cloud brings a skill.
    syncPluginSkills: () => null,
  });
