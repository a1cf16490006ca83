import { BoxMethods } from '../../proto/duzaziru/v1/box_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { screenAddressOf } from '../screen/screenServer.ts';
import type { CloudParts } from '../parts.ts';
import { requireNewEnough } from '../updates/requireNewEnough.ts';
import { portTokenOf } from './boxTokens.ts';

export function boxMethods(deps: Pick<CloudParts, 'boxes' | 'gatewayUrl' | 'screenUrl' | 'habits'>) {
  return backendMethods('OrvoBotService', BoxMethods, {
    ensureTambBox({ wake, supportsAsleepBox }, context) {
      requireNewEnough(deps.habits, context);
      const account = callerOf(context);
      if (wake || !supportsAsleepBox) deps.boxes.wake(account);
      return {
        cluster: 'local',
        gatewayUrl: deps.gatewayUrl(),
        gatewayToken: account.boxTokens.gateway,
        gatewayPortToken: account.boxTokens.port,
        egressTunnelPortToken: portTokenOf(account, 'tunnel'),
        vncUrl: screenAddressOf(deps.screenUrl(), account),
        forkVncBaseUrl: deps.screenUrl(),
        forkVncPortToken: portTokenOf(account, 'further-screens'),
        runState: deps.boxes.runStateOf(account),
      };
    },
  });
}
