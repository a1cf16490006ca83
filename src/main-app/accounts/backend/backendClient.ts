import type { Agent } from 'node:http';
import type { DescService } from '@bufbuild/protobuf';
import { type Client, createClient, type Interceptor } from '@connectrpc/connect';
import { AccountMethods, type PrivacyMode } from '../../../proto/duzaziru/v1/account_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import type { BackendAccess } from './backendAccess.ts';
import { createBackendTransport } from './backendTransport.ts';
import { backendHeaderInterceptor, type GhostModeQuestion, type HeaderSource } from './headerInterceptor.ts';
import { createPrivacyModeCache, ghostModeOf } from './privacyModeCache.ts';
import { repeatCutOffReads } from './repeatCutOffReads.ts';
import { repeatLostWrites } from './repeatLostWrites.ts';
import { createRpcTracing } from './rpcTracing.ts';

/** Beside the access, what a client does differently from others. */
export interface BackendClientDeps extends BackendAccess, Partial<Omit<HeaderSource, keyof BackendAccess>> {
  /** "2" for calls that stream both ways. */
  httpVersion?: '1.1' | '2';
  httpAgent?: Agent;
}

export type CreateBackendClient = <Service extends DescService>(
  service: Service,
  deps: BackendClientDeps,
) => Client<Service>;

/** Every caller makes a client of its own, so these are shared by the whole host. */
const privacyModes = createPrivacyModeCache();
export const rpcTracing = createRpcTracing();

/** The one way to call the backend. Clients cost little: make one where it is used. */
export const createTambMivrenBackendClient: CreateBackendClient = (service, deps) => {
  const { backend, fetch, httpVersion, httpAgent } = deps;
  const resolveGhostModeHeader =
    deps.resolveGhostModeHeader ??
    (async (question: GhostModeQuestion) => ghostModeOf(await readPrivacyMode({ ...question, fetch })));
  return createClient(
    service,
    createBackendTransport({
      baseUrl: backend.backendUrl,
      fetch,
      httpVersion,
      httpAgent,
      interceptors: [
        forgetChangedPrivacyMode,
        backendHeaderInterceptor({ ...deps, resolveGhostModeHeader }),
        // Below the headers, so that a repeat isn't sent as another account that has signed in meanwhile.
        repeatLostWrites,
        repeatCutOffReads,
        rpcTracing.interceptor,
      ],
    }),
  );
};

const DashboardService = serviceOf('duzaziru.v1.DashboardService', AccountMethods);

/** How long the privacy mode may take. Every signed-in call waits for it. */
const PRIVACY_TIMEOUT_MS = 5000;

/** Absent when the backend can't tell. */
export function readPrivacyMode(
  question: GhostModeQuestion & Pick<BackendAccess, 'fetch'>,
  createBackendClient: CreateBackendClient = createTambMivrenBackendClient,
): Promise<PrivacyMode | undefined> {
  const { backend, fetch, accessToken, machineId, teamId } = question;
  return privacyModes.read({ backendUrl: backend.backendUrl, accessToken, teamId }, async () => {
    const client = createBackendClient(DashboardService, {
      backend,
      fetch,
      getAccessToken: async () => accessToken,
      getTeamId: async () => teamId,
      getMachineId: async () => machineId,
    });
    const answer = await client.getUserPrivacyMode({ teamId }, { timeoutMs: PRIVACY_TIMEOUT_MS });
    return answer.privacyMode;
  });
}

/** Even a change that seems to fail may have arrived. */
const forgetChangedPrivacyMode: Interceptor = (next) => (request) =>
  request.method.name === 'SetUserPrivacyMode'
    ? next(request).finally(() => privacyModes.forget())
    : next(request);
