import { agentId, nonEmptyText, positiveInteger } from '../../../foundation/validate/namedValidators.ts';
import { forPerson } from '../methodDeclaration.ts';
import { skillSpec } from '../skill.ts';
import { teamPlugin } from '../skillPublishing.ts';

const skill = { id: agentId, workflowId: nonEmptyText };
/** Answers with the Bot's skills, which `skillsIn` reads. */
const listing = forPerson<unknown[]>({ reply: { type: 'array' } });

export const skillMethods = {
  getAgentWorkflows: listing.args({ id: agentId }),
  createAgentWorkflow: listing.args({ id: agentId, spec: skillSpec }),
  updateAgentWorkflow: listing.args({ ...skill, spec: skillSpec }),
  deleteAgentWorkflow: listing.args(skill),
  runAgentWorkflowNow: forPerson().anyRecord,
  importAgentWorkflowText: forPerson().anyRecord,
  importAgentWorkflowUrl: forPerson().anyRecord,
  skillsCatalog: forPerson().anyRecord,
  syncPluginSkills: forPerson().anyRecord,
  getSkillPublishTargets: forPerson().args({ id: agentId }),
  publishSkill: forPerson().args({ ...skill, skillName: nonEmptyText, teamId: positiveInteger }),
  resyncPublishedSkill: forPerson().args({ ...skill, pluginId: nonEmptyText }),
  unpublishSkill: forPerson().args({ ...skill, pluginId: nonEmptyText }),
  resolveSkillPublishTargets: forPerson().anyRecord,
  packSkillForPublish: forPerson().anyRecord,
  settleSkillPublish: forPerson().anyRecord,
  prepareSkillUnpublish: forPerson().anyRecord,
  getPluginSyncStatus: forPerson().anyRecord,
  unpublishPluginListing: forPerson().args(teamPlugin),
  hasRestorablePluginListingCopy: forPerson().anyRecord,
  preparePluginListingUnpublish: forPerson().anyRecord,
};
