import { Refused } from '../world/refused.ts';
import { type CommandCall, threadOf } from './command.ts';

/** All that a box can do for a Bot of the backend: keep its row in the roster and files and a computer for it, and say that it has no routines of it. */
const passedOn = new Set([
  'createAgentFromTemplate',
  'duplicateAgent',
  'kickstartAgent',
  'updateAgent',
  'seedConversationName',
  'setAgentVoice',
  'setAgentAvatarBytes',
  'getAgentAvatar',
  'getAgentNotificationAvatar',
  'setAgentUnread',
  'setAgentHiddenFromSidebar',
  'setAgentNotifyOnUpdates',
  'getAgentAutomations',
  'getAgentWorkflows',
  'createAgentWorkflow',
  'updateAgentWorkflow',
  'deleteAgentWorkflow',
  'runAgentWorkflowNow',
  'importAgentWorkflowText',
  'importAgentWorkflowUrl',
  'resolveSkillPublishTargets',
  'packSkillForPublish',
  'settleSkillPublish',
  'prepareSkillUnpublish',
  'preparePluginListingUnpublish',
  'getForeverBoxStatus',
  'ensureForeverBox',
  'startTeachRecording',
  'stopTeachRecording',
  'takeTeachLearningPrompts',
  'getAsyncTasks',
  'getConversationOutline',
  'uploadAttachment',
  'uploadAttachmentChunk',
  'readAttachmentChunk',
  'readAttachmentText',
]);

/** Both halves of this cloud share one world, so without this an app that asks the wrong one would never know. */
export function refuseWhatIsTheBackends(name: string, call: CommandCall): void {
  const bot = call.account.bots.find(threadOf(call).agentId);
  if (bot?.runsOn === 'server' && !passedOn.has(name))
    throw new Refused('conflict', `${bot.name} lives on the server, not in this box.`, 'agent/server-hosted');
}
