import { Code, ConnectError } from '@connectrpc/connect';
import { BoxMethods, TambBoxRunState } from '../../proto/duzaziru/v1/box_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import type { Boxes } from './boxes.ts';

export const boxMethods = (deps: { boxes: Boxes; gatewayUrl: () => string }) =>
  backendMethods('OrvoBotService', BoxMethods, {
    ensureTambBox({ wake }, context) {
      const account = callerOf(context);
      if (wake) deps.boxes.wake(account);
      const isAsleep = deps.boxes.isAsleep(account);
      return {
        cluster: 'local',
        gatewayUrl: deps.gatewayUrl(),
        gatewayToken: account.boxTokens.gateway,
        gatewayPortToken: account.boxTokens.port,
        runState: isAsleep ? TambBoxRunState.HIBERNATED : TambBoxRunState.RUNNING,
      };
    },
    getOrvoBotEgressPolicy() {
      throw new ConnectError('The egress tunnel is turned off.', Code.FailedPrecondition);
    },
  });
