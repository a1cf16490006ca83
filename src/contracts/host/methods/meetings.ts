import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import { agentId, flag, nonEmptyText } from '../../../foundation/validate/namedValidators.ts';
import { rpcObject, rpcOptional } from '../../../foundation/validate/rpcValidator.ts';

const meetingId = nonEmptyText;

export const meetingMethods = {
  listOrvoBotAgentMeetings: rpcMethod<unknown>().args({ agentId, fresh: flag }),
  hasOrvoBotAgentPastMeetings: rpcMethod<boolean>().args({ agentId }),
  leaveMeeting: rpcMethod<unknown>().args({ meetingId, agentId }),
  updateMeetingSettings: rpcMethod<unknown>().args({
    meetingId,
    agentId,
    settings: rpcObject({ interactive: rpcOptional(flag), shouldCameraOn: rpcOptional(flag) }),
  }),
};
