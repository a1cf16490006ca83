import { randomUUID } from 'node:crypto';
import type { MessageInitShape } from '@bufbuild/protobuf';
import { type Client, createClient } from '@connectrpc/connect';
import { createConnectTransport } from '@connectrpc/connect-web';
import { lazy } from '../../foundation/lazy.ts';
import type { DeadlinePolicy } from '../../foundation/timing/deadline.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { backendHeaders } from '../../contracts/host/backendWire.ts';
import {
  type ListOrvoBotTranscriptEntriesRequestSchema,
  type ListOrvoBotTranscriptEntriesResponse,
  type OrvoBotTranscriptWatchFrame,
  TranscriptsMethods,
  type WatchOrvoBotTranscriptsRequestSchema,
} from '../../proto/duzaziru/v1/transcripts_pb.js';
import { serviceOf } from '../../proto/serviceOf.ts';
import type { ServerTranscriptAccess } from '../../contracts/coordinator/control.ts';
import { READ_TRANSCRIPT_BLOBS } from '../../contracts/coordinator/transcriptBlobs.ts';
import type { HostControl } from '../hostControl.ts';
import { SignedOutError } from './backendFailures.ts';

/** All that the tail asks of the backend. */
export interface TranscriptBackend {
  resolveAccess(signal: AbortSignal): Promise<ServerTranscriptAccess>;
  list(
    request: MessageInitShape<typeof ListOrvoBotTranscriptEntriesRequestSchema>,
    signal?: AbortSignal,
  ): Promise<ListOrvoBotTranscriptEntriesResponse>;
  watch(
    request: MessageInitShape<typeof WatchOrvoBotTranscriptsRequestSchema>,
    signal: AbortSignal,
  ): AsyncIterable<OrvoBotTranscriptWatchFrame>;
  /** Leaves out what couldn't be read. */
  readBlobs(hashes: readonly string[], signal?: AbortSignal): Promise<ReadonlyMap<string, Uint8Array>>;
  /** Whether it answers at all, whatever it says. */
  isReachable(signal: AbortSignal): Promise<boolean>;
}

type TranscriptsClient = Client<typeof TranscriptsMethods>;
const service = lazy(() => serviceOf('duzaziru.v1.OrvoBotService', TranscriptsMethods));

export function createTranscriptBackend(deps: {
  host: Pick<HostControl, 'resolveServerTranscriptTail' | 'serverRead'>;
  listDeadline: DeadlinePolicy;
}): TranscriptBackend {
  const { host, listDeadline } = deps;

  /** Tokens expire and teams change, so every call asks the host anew. */
  const open = async (signal?: AbortSignal): Promise<[TranscriptsClient, Record<string, string>]> => {
    const access = await host.resolveServerTranscriptTail(signal);
    if (!access.enabled) throw new SignedOutError();
    const { baseUrl, headers } = access;
    const transport = createConnectTransport({ baseUrl, useBinaryFormat: true });
    return [createClient(service(), transport), { ...headers, [backendHeaders.requestId]: randomUUID() }];
  };

  return {
    resolveAccess: host.resolveServerTranscriptTail,
    list: (request, callerSignal) =>
      listDeadline.run(async (signal) => {
        const [client, headers] = await open(signal);
        return client.listOrvoBotTranscriptEntries(request, { headers, signal });
      }, callerSignal),
    async *watch(request, signal) {
      const [client, headers] = await open(signal);
      yield* client.watchOrvoBotTranscripts(request, { headers, signal });
    },
    async readBlobs(hashes, signal) {
      const reply = await host.serverRead(READ_TRANSCRIPT_BLOBS, { hashes }, signal).catch(() => null);
      signal?.throwIfAborted();
      const bodies = reply?.status === 'ok' && isUnknownRecord(reply.value) ? reply.value : {};
      return new Map(
        Object.entries(bodies).filter(
          (entry): entry is [string, Uint8Array] => entry[1] instanceof Uint8Array,
        ),
      );
    },
    async isReachable(signal) {
      const access = await host.resolveServerTranscriptTail(signal);
      if (!access.enabled) return false;
      try {
        const reply = await fetch(access.baseUrl, { method: 'HEAD', redirect: 'manual', signal });
        return reply.status < 500;
      } catch {
        return false;
      }
    },
  };
}
