import { errorMessage } from '../../foundation/errors/errorText.ts';
import { endLostConnections } from '../../foundation/network/lostConnections.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { gatewayPauseArgs } from '../../contracts/coordinator/gatewayPause.ts';
import { declarationOf } from '../../contracts/coordinator/methodTable.ts';
import type { ReplyOutcome } from '../../contracts/coordinator/portFrames.ts';
import { SOURCE_FAILURE_CODES } from '../../contracts/coordinator/sourceFailure.ts';
import { type DispatchMethod, failed } from '../methodDispatcher.ts';
import type { DispatchRequest } from './pageRequests.ts';
import type { DaemonSupervisor, TranscriptTail } from './ports.ts';

export interface HostRequestsDeps {
  dispatch: DispatchMethod;
  readTail: DispatchRequest;
  tail: TranscriptTail | null;
  supervisor: DaemonSupervisor | null;
  boxWorker: { start(): void; stop(): void };
  acceptMachineId(machineId: string): void;
  isGatewayLive(): boolean;
  log(line: string): void;
}

const done: ReplyOutcome = { status: 'ok', value: null };

export function createHostRequests(deps: HostRequestsDeps): DispatchRequest {
  const { dispatch, tail, supervisor, boxWorker, log } = deps;

  const noteBackendReturn = async () => {
    try {
      await supervisor?.noteBackendReturn();
    } catch (error) {
      log(`local-exec backend return stamp failed: ${errorMessage(error)}`);
    }
  };
  const pauseOthers = async (args: unknown) => {
    const checked = gatewayPauseArgs.check(args, []);
    if (!checked.ok) return;
    const { paused, state, preserveLocalExec } = checked.value;
    if (paused) boxWorker.stop();
    else boxWorker.start();
    if (!preserveLocalExec) await supervisor?.setPaused(state);
  };

  return async (request) => {
    const { method, args, signal, demand } = request;
    switch (method) {
      case 'getAgentTranscriptTail':
        return deps.readTail(request);
      case 'noteBackendReturn':
        tail?.noteBackendReturn();
        void noteBackendReturn();
        return done;
      case 'noteTeamChanged':
        tail?.noteTeamChanged();
        return done;
      case 'setSenderMachineId':
        if (!isUnknownRecord(args) || typeof args.machineId !== 'string')
          return failed(SOURCE_FAILURE_CODES.invalidArguments, 'setSenderMachineId needs { machineId }');
        deps.acceptMachineId(args.machineId);
        return done;
      case 'noteNetworkReturn':
        void endLostConnections();
        tail?.noteNetworkReturn();
    }
    if (declarationOf(method)?.nameInBox) {
      if (deps.isGatewayLive()) return dispatch(method, args, signal, 'background');
      return failed(SOURCE_FAILURE_CODES.gatewayUnreachable, `${method}: the box gateway is down`);
    }
    // The daemon may take a while to stop, and the gateway must not go on meanwhile.
    const [reply] = await Promise.all([
      dispatch(method, args, signal, demand),
      method === 'setGatewayPaused' && pauseOthers(args),
    ]);
    return reply;
  };
}
