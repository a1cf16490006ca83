import { type HandBackTrigger, STALE_HANDOFF } from '../../../../contracts/coordinator/foreverBox.ts';
import {
  OrvoBotBoxHandBackTrigger as Trigger,
  RoomsMethods,
} from '../../../../proto/duzaziru/v1/rooms_pb.js';
import { serviceOf } from '../../../../proto/serviceOf.ts';
import { botClient } from '../../clients/botClient.ts';
import { refusedAction } from './actionFailure.ts';
import { checkedRequests } from './checkedRequests.ts';

const RoomsService = serviceOf('duzaziru.v1.OrvoBotService', RoomsMethods);

const TRIGGERS: Readonly<Record<HandBackTrigger, Trigger>> = {
  button: Trigger.BUTTON,
  'viewer-closed': Trigger.VIEWER_CLOSED,
  dismissed: Trigger.DISMISSED,
};

export const handBackActions = checkedRequests({
  async handBackForeverBox({ id, requestId = '', trigger }, { access }) {
    const { service, callOptions } = botClient(RoomsService, { access });
    const request = { agentId: id, requestId, trigger: TRIGGERS[trigger] };
    const { dispatched } = await service().endOrvoBotBoxHandoff(request, callOptions);
    if (!dispatched) throw refusedAction('The Bot isn’t waiting for its computer.', STALE_HANDOFF);
    return null;
  },
});
