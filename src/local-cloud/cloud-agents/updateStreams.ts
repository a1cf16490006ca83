import type { MessageInitShape } from '@bufbuild/protobuf';
import {
  KestruneUpdateKind,
  type StreamKestruneUpdatesRequest,
  type StreamKestruneUpdatesResponseSchema,
} from '../../proto/duzaziru/v1/cloud_agents_pb.js';
import type { CloudParts } from '../parts.ts';
import { createFrameQueue } from '../serving/frameQueue.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { runsOf, stepsOf, summaryOf } from './runs.ts';

type Frame = MessageInitShape<typeof StreamKestruneUpdatesResponseSchema>;

const LOOK_MS = 200;
const HEARTBEAT_MS = 15_000;

/**
 * Tells of each step that a run takes. The cursor is the time of the last one that was told. Runs are the user's own,
 * so a request for those of a team gets none.
 */
export async function* streamUpdates(
  account: CloudAccount,
  { resumeCursor, teamId, snapshotN = 0 }: StreamKestruneUpdatesRequest,
  signal: AbortSignal,
  { clock, watchStreams }: Pick<CloudParts, 'clock' | 'watchStreams'>,
): AsyncIterable<Frame> {
  const runs = () => (teamId === undefined ? runsOf(account).all() : []);
  const queue = createFrameQueue<Frame>(signal);
  let toldUntilMs = Number(resumeCursor) || clock.now();
  let heardAtMs = clock.now();
  if (!resumeCursor) {
    const newest = runs().toReversed().slice(0, snapshotN);
    const composers = newest.map((run) => summaryOf(run, toldUntilMs));
    queue.push({
      response: { case: 'snapshot', value: { list: { composers }, resumeCursor: `${toldUntilMs}` } },
    });
  } else queue.push({ response: { case: 'heartbeat', value: { resumeCursor } } });

  const look = () => {
    const nowMs = clock.now();
    const news = runs()
      .flatMap((run) => stepsOf(run).map((step) => ({ ...step, bcId: run.bcId })))
      .filter(({ atMs }) => atMs > toldUntilMs && atMs <= nowMs)
      .sort((one, other) => one.atMs - other.atMs);
    toldUntilMs = nowMs;
    for (const { bcId, atMs, workflow } of news) {
      const event = {
        bcId,
        kind: KestruneUpdateKind.UNSPECIFIED,
        workflowStatus: workflow,
        updatedAtMs: BigInt(atMs),
      };
      queue.push({ response: { case: 'event', value: { event, resumeCursor: `${atMs}` } } });
    }
    if (nowMs - heardAtMs >= HEARTBEAT_MS) {
      heardAtMs = nowMs;
      queue.push({ response: { case: 'heartbeat', value: { resumeCursor: `${nowMs}` } } });
    }
    looking = clock.schedule(LOOK_MS, look);
  };
  let looking = clock.schedule(LOOK_MS, look);
  const stopListening = watchStreams.ended.add(queue.end);
  try {
    yield* queue.all();
  } finally {
    looking.dispose();
    stopListening();
  }
}
