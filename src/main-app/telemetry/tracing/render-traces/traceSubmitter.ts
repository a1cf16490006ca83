import type { RenderTrace } from '../../../../contracts/host/renderTrace.ts';
import type { Clock } from '../../../../foundation/clock.ts';
import { createDeadlinePolicy } from '../../../../foundation/timing/deadline.ts';
import type { SubmitTrace } from './upload.ts';
import type { SkevIdentity } from '../../../../main-core/reliability/rows.ts';

export interface TraceSink {
  accept(trace: RenderTrace): void;
  acceptBoot?(trace: RenderTrace): void;
}

const SUBMIT_MS = 10_000;
/** While the service is slow, later traces are dropped. */
const MOST_AT_ONCE = 5;

/** Sends each trace once, or not at all. */
export function submitRenderTraces({
  identity,
  readGpuCompositing,
  submit,
  clock,
}: {
  identity: SkevIdentity;
  readGpuCompositing(): string;
  submit: SubmitTrace;
  clock: Clock;
}) {
  const deadline = createDeadlinePolicy({ name: 'skev-submit-trace', timeoutMs: SUBMIT_MS, clock });
  const stats = { exportedTraces: 0, failedTraces: 0 };
  const underWay = new Set<Promise<void>>();
  const { app, appVersion, track, platform, arch } = identity;

  const accept = (trace: RenderTrace) => {
    if (underWay.size >= MOST_AT_ONCE) {
      stats.failedTraces++;
      return;
    }
    const submission = {
      resource: {
        app,
        app_version: appVersion,
        track,
        'os.type': platform,
        arch,
        gpu_compositing: readGpuCompositing(),
      },
      trace,
    };
    const sent = deadline
      .run((signal) => submit(submission, signal))
      .then(
        () => {
          stats.exportedTraces++;
        },
        () => {
          stats.failedTraces++;
        },
      )
      .finally(() => underWay.delete(sent));
    underWay.add(sent);
  };
  return { traceSink: { accept, acceptBoot: accept } satisfies TraceSink, stats };
}
