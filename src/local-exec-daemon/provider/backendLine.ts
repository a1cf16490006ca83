import { type Client, Code, ConnectError, createClient } from '@connectrpc/connect';
import { createConnectTransport } from '@connectrpc/connect-web';
import type { LocalExecUserComputerCredential } from '../../contracts/daemon/credentialRecord.ts';
import { UserComputerMethods } from '../../proto/duzaziru/v1/user_computer_pb.js';
import { serviceOf } from '../../proto/serviceOf.ts';
import { spoolPollAnswer } from '../uploads/spoolPollAnswer.ts';
import type { UploadSpool } from '../uploads/uploadSpool.ts';

const OrvoBotService = serviceOf('duzaziru.v1.OrvoBotService', UserComputerMethods);
export type UserComputerClient = Client<typeof OrvoBotService>;

export type Channel = LocalExecUserComputerCredential & { backendUrl: string };

/** A channel, and the client that is bound to it. */
export interface BackendLine {
  channel: Channel;
  client: UserComputerClient;
  /** Travels in every call. */
  identity: { machineId: string; credential: string };
}

/** What polls, submits and keep-alives know of the watch. */
export interface LineAccess {
  /** Null until the backend has accepted the channel. */
  proven(): BackendLine | null;
  /** The line is no longer proven when this returns. */
  rejectCredential(line: BackendLine): void;
}

export const isCredentialRefusal = (failure: unknown): boolean =>
  failure instanceof ConnectError && failure.code === Code.Unauthenticated;

const POLL_PATH = `/${OrvoBotService.method.pollOrvoBotUserComputerRequests.name}`;

const spoolingFetch =
  (uploads: UploadSpool): typeof fetch =>
  async (address, request) => {
    const response = await fetch(address, request);
    const { status, headers, body } = response;
    if (status !== 200 || !body || typeof address !== 'string' || !address.endsWith(POLL_PATH))
      return response;
    return new Response(await spoolPollAnswer(body, uploads), { headers });
  };

interface ClientOptions {
  headers: Record<string, string>;
  bearerFor?(baseUrl: string): string | undefined;
  uploads?: UploadSpool;
}

/** Uses the process's `fetch`, which keeps connections alive and follows the user's proxy. */
export function createUserComputerClient(
  baseUrl: string,
  { headers, bearerFor, uploads }: ClientOptions,
): UserComputerClient {
  const transport = createConnectTransport({
    baseUrl,
    useBinaryFormat: true,
    ...(uploads && { fetch: spoolingFetch(uploads) }),
    interceptors: [
      (next) => (request) => {
        for (const [name, value] of Object.entries(headers)) request.header.set(name, value);
        const bearer = bearerFor?.(baseUrl);
        if (bearer) request.header.set('authorization', `Bearer ${bearer}`);
        return next(request);
      },
    ],
  });
  return createClient(OrvoBotService, transport);
}
