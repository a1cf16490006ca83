import { randomUUID } from 'node:crypto';
import {
  Code,
  ConnectError,
  createContextKey,
  type Interceptor,
  type StreamRequest,
  type UnaryRequest,
} from '@connectrpc/connect';
import { type AccountScope, tokenSubjectScope } from '../../../foundation/model/accounts/accountScope.ts';
import { raceWithAbort } from '../../../foundation/timing/abort.ts';
import { ErrorDetails_Error, ErrorDetailsSchema } from '../../../proto/duzaziru/v1/shared_pb.js';
import { backendHeaders } from '../../../contracts/host/backendWire.ts';
import { type AuthSource, resolveBackendAuth } from './authResolution.ts';
import type { BackendAccess } from './backendAccess.ts';
import { backendRequestHeaders, encodeHeaderValues } from './requestHeaders.ts';
import { type Workload, workloadHeaders } from './workloadHeaders.ts';

/** Called with the account that a call went out as, to know whose the answer is. */
export const routeAccountScopeKey = createContextKey<((scope: AccountScope | undefined) => void) | undefined>(
  undefined,
);
export const sentTeamIdKey = createContextKey<((teamId: number | undefined) => void) | undefined>(undefined);

export interface GhostModeQuestion extends Pick<BackendAccess, 'backend'> {
  accessToken: string;
  machineId: string;
  teamId: number | undefined;
}

export interface HeaderSource
  extends AuthSource,
    Workload,
    Pick<BackendAccess, 'getMachineId' | 'onUnauthenticatedResponse'> {
  resolveGhostModeHeader(question: GhostModeQuestion): Promise<string>;
  /** Only for the stream of a model's answers, which a Bot may ask for under its own name. */
  getOrvoBotAccessToken?(options: { backendUrl: string }): Promise<string | undefined>;
  onRequestId?(requestId: string): void;
}

type AnyRequest = UnaryRequest | StreamRequest;

/** Signs each call, and lets the sign-in know when the backend refuses its token. Never repeats a call. */
export const backendHeaderInterceptor =
  (source: HeaderSource): Interceptor =>
  (next) =>
  async (request) => {
    const [headers, botToken] = await raceWithAbort('backend-call-headers', request.signal, () =>
      Promise.all([headersOf(request, source), readBotToken(request, source)]),
    );
    if (botToken) headers.authorization = `Bearer ${botToken}`;
    const requestId = request.header.get(backendHeaders.requestId) || randomUUID();

    for (const name of ['authorization', backendHeaders.teamId]) request.header.delete(name);
    for (const [name, value] of Object.entries(encodeHeaderValues(headers))) request.header.set(name, value);
    request.header.set(backendHeaders.requestId, requestId);
    source.onRequestId?.(requestId);

    const accessToken = request.header.get('authorization')?.replace(/^Bearer /, '');
    const teamId = request.header.get(backendHeaders.teamId);
    request.contextValues.get(routeAccountScopeKey)?.(tokenSubjectScope(accessToken));
    request.contextValues.get(sentTeamIdKey)?.(teamId === null ? undefined : Number(teamId));

    try {
      return await next(request);
    } catch (error) {
      if (accessToken && !source.authMode && !botToken && isRefusedToken(error))
        source.onUnauthenticatedResponse?.({ backendUrl: source.backend.backendUrl, accessToken });
      throw error;
    }
  };

async function headersOf(request: AnyRequest, source: HeaderSource): Promise<Record<string, string>> {
  const { backend } = source;
  const [auth, machineId] = await Promise.all([resolveBackendAuth(source), source.getMachineId()]);
  // The mode can't be known before it has been read.
  const isGhost = auth.mode === 'anonymous' || isCall(request, 'DashboardService', 'GetUserPrivacyMode');
  const ghostMode = isGhost
    ? 'true'
    : await source.resolveGhostModeHeader({
        backend,
        accessToken: auth.accessToken,
        machineId,
        teamId: auth.teamId,
      });
  return { ...backendRequestHeaders({ backend, auth, machineId, ghostMode }), ...workloadHeaders(source) };
}

const readBotToken = async (request: AnyRequest, source: HeaderSource): Promise<string | undefined> =>
  !source.authMode && isCall(request, 'InferenceService', 'Stream')
    ? source.getOrvoBotAccessToken?.({ backendUrl: source.backend.backendUrl })
    : undefined;

const isCall = ({ service, method }: AnyRequest, serviceName: string, methodName: string): boolean =>
  service.typeName === `duzaziru.v1.${serviceName}` && method.name === methodName;

/** Refusals that aren't about the token: the backend knows well whose it is. */
const refusalsOfKnownUsers: readonly ErrorDetails_Error[] = [
  ErrorDetails_Error.FREE_USER_USAGE_LIMIT,
  ErrorDetails_Error.PRO_USER_USAGE_LIMIT,
  ErrorDetails_Error.USAGE_PRICING_REQUIRED,
  ErrorDetails_Error.USAGE_PRICING_REQUIRED_CHANGEABLE,
  ErrorDetails_Error.RATE_LIMITED,
  ErrorDetails_Error.RATE_LIMITED_CHANGEABLE,
];

const isRefusedToken = (error: unknown): boolean =>
  error instanceof ConnectError &&
  error.code === Code.Unauthenticated &&
  !error.findDetails(ErrorDetailsSchema).some((details) => refusalsOfKnownUsers.includes(details.error));
