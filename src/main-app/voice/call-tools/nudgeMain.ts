import type { CoordinatorLegs } from '../../../contracts/coordinator/methodTable.ts';
import { errorClassOf } from '../../../foundation/errors/errorText.ts';
import { TambInvariantViolation } from '../../../foundation/errors/invariant.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { VoiceCallRelayRefusal } from '../../../foundation/voice-call/callAddress.ts';
import { TASK_NOT_STARTED, VOICE_CALL_NUDGE_MAIN_TOOL } from '../../../foundation/voice-call/callTools.ts';
import { type TaskRelay, taskRelay, VoiceCallRequest } from '../../../foundation/voice-call/taskRequest.ts';
import { CoordinatorCallError } from '../../box/coordinator/mainDataLegs.ts';
import { callTool } from './callTool.ts';

/** Hands a task from the call to the Bot itself. */
export const createNudgeMainTool = (nudge: CoordinatorLegs['nudgeVoiceCall']) =>
  callTool({
    name: VOICE_CALL_NUDGE_MAIN_TOOL,
    output: taskRelay,
    readInput(given) {
      const task = VoiceCallRequest.parse(isUnknownRecord(given) ? given.request : undefined);
      return task.status === 'accepted' ? { ok: true, input: task } : { ok: false, error: task.error };
    },
    async execute({ request }, context): Promise<TaskRelay> {
      const answer = await nudge({ ...context, request }).catch((error: unknown) => ({
        relay: 'unreachable' as const,
        error,
      }));
      switch (answer.relay) {
        case 'accepted':
          return { relay: 'accepted' };
        case 'refused':
          return { relay: 'refused', spoken: VoiceCallRelayRefusal.reply(answer.refusal) };
        case 'unreachable': {
          const { error } = answer;
          const failureCode = error instanceof CoordinatorCallError ? error.failure.failureCode : undefined;
          return {
            relay: 'unreachable',
            spoken: TASK_NOT_STARTED,
            errorClass: errorClassOf(error),
            ...(failureCode !== undefined && { failureCode }),
          };
        }
        default:
          throw new TambInvariantViolation(`unhandled outcome: ${JSON.stringify(answer)}`);
      }
    },
  });
