import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { accountScopeOfToken } from '../../../foundation/model/accounts/accountScope.ts';
import type { BackendAccess } from '../../accounts/backend/backendAccess.ts';
import { gatewayRouteHeaders } from '../../../contracts/host/gatewayDescriptor.ts';
import type { BoxConnector } from './connector.ts';
import type { MintUserComputerCredential } from './userComputerCredential.ts';

export interface FixedGateway {
  url: string;
  token: string | undefined;
  networkToken: string | undefined;
}

/** For a gateway that was named in the environment, no matter who is signed in. */
export const createFixedGatewayConnector = (
  gateway: FixedGateway,
  deps: { access(): BackendAccess; mintUserComputer: MintUserComputerCredential },
): BoxConnector => ({
  async connect() {
    const access = deps.access();
    const accessToken = await access.getAccessToken({ backendUrl: access.backend.backendUrl });
    return {
      baseUrl: gateway.url,
      ...(gateway.token && { token: gateway.token }),
      headers: gatewayRouteHeaders({ network: gateway.networkToken ?? '', port: '' }),
      routeAccountScope: accountScopeOfToken({ accessToken }),
    };
  },
  async issueLocalExecDaemonCredential({ skipUserComputerMint, tenantBearerOnly }) {
    if (skipUserComputerMint || tenantBearerOnly) return null;
    const access = deps.access();
    const { backendUrl } = access.backend;
    const accessToken = await access.getAccessToken({ backendUrl }).catch(reportedAs('access-token'));
    if (!accessToken) return null;
    const mint = await deps
      .mintUserComputer(access, accountScopeOfToken({ accessToken }))
      .catch(reportedAs('user-computer-mint'));
    return mint?.status === 'minted' ? { backendUrl, userComputer: mint.channel } : null;
  },
  /** This connector keeps no credential. */
  forgetLocalExecBoxCredential() {},
});

const reportedAs = (leg: string) => (error: unknown) => {
  reportDesktopEdgeFailure('local-exec', leg, error);
  return null;
};
