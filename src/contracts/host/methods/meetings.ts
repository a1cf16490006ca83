import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import { agentId, flag, nonEmptyText } from '../../../foundation/validate/namedValidators.ts';
import { rpcObject, rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import type { BotMeetings } from '../meetings.ts';

const meetingId = nonEmptyText;

export const meetingMethods = {
  /** `fresh`: the backend reads the list anew, instead of answering from one that it keeps. */
  listOrvoBotAgentMeetings: rpcMethod<BotMeetings>().args({ agentId, fresh: flag }),
  hasOrvoBotAgentPastMeetings: rpcMethod<boolean>().args({ agentId }),
  leaveMeeting: rpcMethod().args({ meetingId, agentId }),
  updateMeetingSettings: rpcMethod().args({
    meetingId,
    agentId,
    settings: rpcObject({ interactive: rpcOptional(flag), shouldCameraOn: rpcOptional(flag) }),
  }),
};
