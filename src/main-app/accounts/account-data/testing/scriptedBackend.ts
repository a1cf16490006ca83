import { createConnectRouter, type ServiceImpl } from '@connectrpc/connect';
import { createFetchHandler } from '@connectrpc/connect/protocol';
import { UnsecuredJWT } from 'jose';
import { readClientEnvironment } from '../../../../foundation/model/addresses/clientEnvironment.ts';
import type { BackendAccess } from '../../backend/backendAccess.ts';
import { DashboardService } from '../dashboard.ts';

/** A signed-in account whose backend gives the test's own answers, and refuses what the test leaves out. */
export function scriptedBackend(
  answers: Partial<ServiceImpl<typeof DashboardService>>,
  { teamId }: { teamId?: number } = {},
): BackendAccess {
  const router = createConnectRouter().service(DashboardService, answers);
  const handlers = new Map(
    router.handlers.map((handler) => [handler.requestPath, createFetchHandler(handler)]),
  );
  return {
    backend: readClientEnvironment({ TAMB_BACKEND_URL: 'http://backend.test' }, 'desktop', 'linux').backend,
    async fetch(input, init) {
      const request = new Request(input, init);
      const handle = handlers.get(new URL(request.url).pathname);
      return handle ? handle(request) : new Response(null, { status: 404 });
    },
    getAccessToken: async () => new UnsecuredJWT({}).setSubject('ada').encode(),
    getTeamId: async () => teamId,
    getMachineId: async () => 'this-machine',
  };
}
