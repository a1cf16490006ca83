import { BoxMethods, TambBoxRunState } from '../../proto/duzaziru/v1/box_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { screenAddressOf } from '../screen/screenServer.ts';
import type { CloudParts } from '../parts.ts';
import { requireNewEnough } from '../updates/requireNewEnough.ts';

export const boxMethods = (deps: Pick<CloudParts, 'boxes' | 'gatewayUrl' | 'screenUrl' | 'habits'>) =>
  backendMethods('OrvoBotService', BoxMethods, {
    ensureTambBox({ wake }, context) {
      requireNewEnough(deps.habits, context);
      const account = callerOf(context);
      if (wake) deps.boxes.wake(account);
      const isAsleep = deps.boxes.isAsleep(account);
      return {
        cluster: 'local',
        gatewayUrl: deps.gatewayUrl(),
        gatewayToken: account.boxTokens.gateway,
        gatewayPortToken: account.boxTokens.port,
        egressTunnelPortToken: account.boxTokens.port,
        vncUrl: screenAddressOf(deps.screenUrl(), account),
        forkVncBaseUrl: deps.screenUrl(),
        forkVncPortToken: account.boxTokens.port,
        runState: isAsleep ? TambBoxRunState.HIBERNATED : TambBoxRunState.RUNNING,
      };
    },
  });
