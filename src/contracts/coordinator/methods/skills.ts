import {
  agentId,
  nonBlankText,
  nonEmptyText,
  positiveInteger,
} from '../../../foundation/validate/namedValidators.ts';
import { forPerson } from '../methodDeclaration.ts';
import { skillSpec } from '../skill.ts';
import { type OfferedTeams, offeredTeamsReply, pluginRef } from '../skillPublishing.ts';

const skill = { id: agentId, workflowId: nonEmptyText };
/** Answers with the Bot's skills, which `skillsIn` reads. */
const listing = forPerson<unknown[]>({ reply: { type: 'array' } });

export const skillMethods = {
  getAgentWorkflows: listing.args({ id: agentId }),
  createAgentWorkflow: listing.args({ id: agentId, spec: skillSpec }),
  updateAgentWorkflow: listing.args({ ...skill, spec: skillSpec }),
  deleteAgentWorkflow: listing.args(skill),
  runAgentWorkflowNow: forPerson().args(skill),
  importAgentWorkflowText: forPerson().args({ id: agentId, markdown: nonBlankText }),
  importAgentWorkflowUrl: forPerson().args({ id: agentId, url: nonBlankText }),
  skillsCatalog: forPerson().anyRecord,
  syncPluginSkills: forPerson().noArgs,
  getSkillPublishTargets: forPerson<OfferedTeams>({ reply: offeredTeamsReply }).args({ id: agentId }),
  publishSkill: forPerson().args({ ...skill, skillName: nonEmptyText, teamId: positiveInteger }),
  resyncPublishedSkill: forPerson().args({ ...skill, pluginId: nonEmptyText }),
  unpublishSkill: forPerson().args({ ...skill, pluginId: nonEmptyText }),
  resolveSkillPublishTargets: forPerson().anyRecord,
  packSkillForPublish: forPerson().anyRecord,
  settleSkillPublish: forPerson().anyRecord,
  prepareSkillUnpublish: forPerson().anyRecord,
  getPluginSyncStatus: forPerson().anyRecord,
  unpublishPluginListing: forPerson().args({ id: agentId, pluginId: nonEmptyText, teamId: positiveInteger }),
  hasRestorablePluginListingCopy: forPerson<boolean>({ reply: { type: 'boolean' } }).args(pluginRef),
  preparePluginListingUnpublish: forPerson().anyRecord,
};
