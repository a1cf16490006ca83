import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import type { EnsureTambBoxResponse } from '../../../proto/duzaziru/v1/box_pb.js';
import { type BoxGatewayDescriptor, gatewayRouteHeaders } from '../../../contracts/host/gatewayDescriptor.ts';

export interface EnsuredBox {
  box: EnsureTambBoxResponse;
  /** Account whose token went with the call to the backend. */
  routeAccountScope?: AccountScope;
}

/** Makes the way to the box out of what the backend says of it. */
export function descriptorOfBox({ box, routeAccountScope }: EnsuredBox): BoxGatewayDescriptor {
  const { gatewayUrl, gatewayToken, networkToken, gatewayPortToken, egressTunnelOwnership } = box;
  if (!gatewayUrl)
    throw new Error(
      'Broker did not expose the in-box Tamb gateway (gateway_url empty); the backend stamps it on every box — check the backend version/logs.',
    );
  const hasPortTokens = networkToken === '' && gatewayPortToken !== '';
  return {
    baseUrl: gatewayUrl,
    ...(gatewayToken && { token: gatewayToken }),
    headers: gatewayRouteHeaders({ network: networkToken, port: gatewayPortToken }),
    ...(hasPortTokens ? portTokenParts(box) : networkTokenParts(box)),
    ...(egressTunnelOwnership !== undefined && { egressTunnelOwnership }),
    ...(routeAccountScope && { routeAccountScope }),
  };
}

const portTokenParts = (box: EnsureTambBoxResponse): Partial<BoxGatewayDescriptor> => ({
  ...(box.egressTunnelPortToken && {
    egressTunnelHeaders: gatewayRouteHeaders({ network: '', port: box.egressTunnelPortToken }),
  }),
  ...(box.vncUrl &&
    box.forkVncBaseUrl && {
      vncProxy: {
        primaryUrl: box.vncUrl,
        forkBaseUrl: box.forkVncBaseUrl,
        networkToken: '',
        forkPortToken: box.forkVncPortToken,
      },
    }),
});

const networkTokenParts = ({ vncUrl, forkVncBaseUrl, networkToken }: EnsureTambBoxResponse) => ({
  vncProxy: { primaryUrl: vncUrl, forkBaseUrl: forkVncBaseUrl, networkToken },
});
