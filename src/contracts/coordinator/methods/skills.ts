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
/** The user's own skills are in the box, whatever the Bot. The answers are for `skillsIn`. */
const library = { reply: { type: 'array' }, servedBy: 'box' } as const;
/** Until its answer has come, or is given up, the form is held. The list then tells whether it has worked. */
const change = forPerson<unknown[]>({ ...library, timeoutMs: 25_000 });
const inBox = forPerson({ servedBy: 'box' });

export const skillMethods = {
  getAgentWorkflows: forPerson<unknown[]>(library).args({ id: agentId }),
  createAgentWorkflow: change.args({ id: agentId, spec: skillSpec }),
  updateAgentWorkflow: change.args({ ...skill, spec: skillSpec }),
  deleteAgentWorkflow: change.args(skill),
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
