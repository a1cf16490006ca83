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
/**
 * The user's own skills are in the box, whatever the Bot. The answers are for `skillsIn`. The form is held until they
 * have come or are given up. The list tells before a change whether others have made one, and afterwards whether it has
 * worked.
 */
const library = forPerson<unknown[]>({ reply: { type: 'array' }, servedBy: 'box', timeoutMs: 25_000 });
const inBox = forPerson({ servedBy: 'box' });

export const skillMethods = {
  getAgentWorkflows: library.args({ id: agentId }),
  createAgentWorkflow: library.args({ id: agentId, spec: skillSpec }),
  updateAgentWorkflow: library.args({ ...skill, spec: skillSpec }),
  deleteAgentWorkflow: library.args(skill),
  runAgentWorkflowNow: inBox.args({ ...skill, clientNonce: nonEmptyText }),
  importAgentWorkflowText: inBox.args({ id: agentId, markdown: nonBlankText }),
  importAgentWorkflowUrl: inBox.args({ id: agentId, url: nonBlankText }),
  skillsCatalog: forPerson().anyRecord,
  syncPluginSkills: forPerson().noArgs,
  getSkillPublishTargets: forPerson<OfferedTeams>({ reply: offeredTeamsReply }).args({ id: agentId }),
  publishSkill: forPerson().args({ ...skill, skillName: nonEmptyText, teamId: positiveInteger }),
  resyncPublishedSkill: forPerson().args({ ...skill, pluginId: nonEmptyText }),
  unpublishSkill: forPerson().args({ ...skill, pluginId: nonEmptyText }),
  resolveSkillPublishTargets: inBox.anyRecord,
  packSkillForPublish: inBox.anyRecord,
  settleSkillPublish: inBox.anyRecord,
  prepareSkillUnpublish: inBox.anyRecord,
  getPluginSyncStatus: forPerson().anyRecord,
  unpublishPluginListing: forPerson().args({ id: agentId, pluginId: nonEmptyText, teamId: positiveInteger }),
  hasRestorablePluginListingCopy: forPerson<boolean>({ reply: { type: 'boolean' } }).args(pluginRef),
  preparePluginListingUnpublish: inBox.anyRecord,
};
