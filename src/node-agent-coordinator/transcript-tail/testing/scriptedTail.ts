import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { Code, ConnectError } from '@connectrpc/connect';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import {
  ListOrvoBotTranscriptEntriesResponseSchema,
  type OrvoBotTranscriptEntrySchema,
  type OrvoBotTranscriptWatchFrame,
  OrvoBotTranscriptWatchFrameSchema,
} from '../../../proto/duzaziru/v1/transcripts_pb.js';
import type { CoordinatorReport } from '../../../contracts/coordinator/control.ts';
import type { OrderedStamp } from '../../../contracts/coordinator/gatewayWire.ts';
import type { HostControl } from '../../hostControl.ts';
import type { ConnectedWatch } from '../../routing/ports.ts';
import { createSeen } from '../../testing/seen.ts';
import type { Change } from '../agentState.ts';
import { createServerTranscriptTail } from '../serverTranscriptTail.ts';
import type { TranscriptBackend } from '../transcriptBackend.ts';

export type RowInit = Exclude<MessageInitShape<typeof OrvoBotTranscriptEntrySchema>, { $typeName: string }>;
type FrameInit = NonNullable<MessageInitShape<typeof OrvoBotTranscriptWatchFrameSchema>['frame']>;
type Request<Method extends 'list' | 'watch'> = Parameters<TranscriptBackend[Method]>[0];

/** A row that shows "version <updatedSeq>" of the entry at its place. */
export const row = (seq: number, updatedSeq: number, fields: RowInit = {}): RowInit => ({
  seq: BigInt(seq),
  updatedSeq: BigInt(updatedSeq),
  entryId: `e${seq}`,
  body: new TextEncoder().encode(JSON.stringify({ kind: 'message', content: `version ${updatedSeq}` })),
  ...fields,
});

/** The tail with a backend that does exactly what a test says, for what the local cloud never does. */
export function startScriptedTail({ legacyEnabled = false, bots = ['bot'] } = {}) {
  const requiredAgents = new Set(bots);
  const clock = createManualClock();
  const state = {
    legacyEnabled,
    rows: [] as RowInit[],
    blobs: new Map<string, Uint8Array>(),
    isLocked: false,
    isListFailing: false,
    held: Promise.resolve(),
  };
  const told = createSeen<Change & { ordered: OrderedStamp }>();
  const streams = createSeen<ReturnType<typeof openStream>>();
  const lists: Request<'list'>[] = [];
  const reports: CoordinatorReport[] = [];
  const lines: string[] = [];
  const activity: boolean[] = [];
  const watches: ConnectedWatch[] = [];

  const backend: TranscriptBackend = {
    resolveAccess: async () => ({
      enabled: true,
      legacyEnabled: state.legacyEnabled,
      baseUrl: '',
      headers: {},
    }),
    async list(request) {
      lists.push(request);
      await state.held;
      if (state.isListFailing) throw new ConnectError('The listing failed.', Code.Unavailable);
      const { beforeSeq, limit } = request;
      const entries = state.rows
        .filter(({ seq = 0n }) => beforeSeq === undefined || seq < beforeSeq)
        .toSorted((one, other) => Number((other.seq ?? 0n) - (one.seq ?? 0n)))
        .slice(0, limit);
      return create(ListOrvoBotTranscriptEntriesResponseSchema, {
        entries,
        generation: 1,
        updatedSeqLocked: state.isLocked,
      });
    },
    watch(request, signal) {
      const stream = openStream(request, signal);
      streams.add(stream);
      return stream.frames;
    },
    readBlobs: async () => state.blobs,
    isReachable: async () => false,
  };
  const host = { report: (report: CoordinatorReport) => void reports.push(report) } as HostControl;
  const tail = createServerTranscriptTail(
    {
      host,
      log: (line) => void lines.push(line),
      requiredAgents,
      postTranscript: (event) => told.add(event as unknown as (typeof told.all)[number]),
      noteActive: (isActive) => void activity.push(isActive),
      noteWatchConnected: (watch) => void watches.push(watch),
      noteWatchDisconnected() {},
      forwardState() {},
      refresh() {},
      post() {},
    },
    { clock, backend },
  );
  return { tail, requiredAgents, clock, state, told, streams, lists, reports, lines, activity, watches };
}

function openStream(request: Request<'watch'>, signal: AbortSignal) {
  const queue: OrvoBotTranscriptWatchFrame[] = [];
  let wake = Promise.withResolvers<void>();
  let end: { error?: unknown } | null = null;
  const change = (make: () => void) => {
    make();
    wake.resolve();
  };
  signal.addEventListener('abort', () => change(() => (end ??= { error: signal.reason })));
  async function* read() {
    for (;;) {
      const frame = queue.shift();
      if (frame) yield frame;
      else if (end) {
        if (end.error) throw end.error;
        return;
      } else {
        await wake.promise;
        wake = Promise.withResolvers();
      }
    }
  }
  const send = (frame: FrameInit) =>
    change(() => queue.push(create(OrvoBotTranscriptWatchFrameSchema, { frame })));
  return {
    cursors: request.cursors ?? [],
    frames: read(),
    send,
    connect: () => send({ case: 'connected', value: { streamId: 's' } }),
    heartbeat: () => send({ case: 'heartbeat', value: {} }),
    rows: (entries: RowInit[], { replay = false, generation = 1 } = {}) =>
      send({ case: 'rows', value: { agentId: 'bot', generation, entries, replay } }),
    fail: (error: unknown = new ConnectError('The stream broke.', Code.Unavailable)) =>
      change(() => (end = { error })),
  };
}
