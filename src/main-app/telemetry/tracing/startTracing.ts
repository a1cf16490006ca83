import { join } from 'node:path';
import { AlwaysOnSampler } from '@opentelemetry/sdk-trace-base';
import { COMPONENT_NAMES_FILE } from '../../../contracts/host/renderTrace.ts';
import { RENDER_TRACE_SUMMARY_EVENT } from '../../../contracts/host/telemetry/events/rendering.ts';
import { boundedTelemetryToken } from '../../../foundation/log/telemetryValues.ts';
import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import type { Port } from '../../../foundation/ports/port.ts';
import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import { REPORT_FILES } from '../../../main-core/reportFiles.ts';
import { submitRenderTraces } from './render-traces/traceSubmitter.ts';
import { summarizeRenderTrace } from './render-traces/summary.ts';
import { createOtlpTraceUpload, type SubmitTrace } from './render-traces/upload.ts';
import type { PresentAccount } from '../../accounts/accountTracker.ts';
import { backendAccessForScope } from '../../accounts/backend/accountClients.ts';
import { rpcTracing } from '../../accounts/backend/backendClient.ts';
import { launchId } from '../launchId.ts';
import type { ReliabilityDeps } from '../reliabilityArea.ts';
import { mayReport, sendIfAllowed } from '../reportConsent.ts';
import { readIdentity } from '../../../main-core/reliability/runRecord.ts';
import { createDesktopTracerProvider, type DesktopTracer } from './desktopTracer.ts';
import { installHostTracer } from './hostTracer.ts';
import { PresetIdGenerator } from './presetIds.ts';
import { createRenderTraceHost } from './render-traces/renderTraceHost.ts';
import { rpcTracerOf, traceparentOf } from './rpcTracer.ts';
import { recordClientSpan, recordGatewayPost, recordSendAck } from './spanRecorders.ts';
import { openTraceFile } from './render-traces/traceFile.ts';

/** For this long, the gateway's calls belong to one trace. */
const ROOT_MS = 5 * 60_000;
const LAST_FLUSH_MS = 1500;
const STEPS = ['gateway-connect', 'gateway-post'];

/** What is traced for one account goes out in its name, or not at all. */
interface AccountTracing {
  scope: AccountScope;
  spans: DesktopTracer | undefined;
  submit: SubmitTrace;
  root: { traceparent: string; endsAt: number } | null;
}

export interface Tracing {
  attach(port: Port): void;
  finish(): Promise<void>;
}

/** Starts once a window of this run is traced. Then the calls and sends of the run are traced, too. */
export async function startTracing(deps: ReliabilityDeps): Promise<Tracing> {
  const { core, access, box, telemetry } = deps;
  const { clock, folders, gpu, runtime } = core;
  const { facts } = runtime;
  const { backendUrl } = access.backend;
  const folder = join(folders.userData, REPORT_FILES.reliability);
  let account: AccountTracing | null = null;

  const open = (scope: AccountScope): AccountTracing => {
    const own = backendAccessForScope(access, scope);
    const post = {
      backendUrl,
      fetch: access.fetch,
      // Without a token, nothing is sent.
      getAccessToken: async () =>
        (await sendIfAllowed(mayReport(own), () => own.getAccessToken({ backendUrl }))) ?? '',
    };
    return {
      scope,
      spans: createDesktopTracerProvider({
        ...post,
        appVersion: facts.appVersion,
        platform: facts.platform,
        rootSampler: new AlwaysOnSampler(),
        tracerName: 'tamb-desktop',
        idGenerator: new PresetIdGenerator(),
        clock,
      }),
      submit: createOtlpTraceUpload({
        ...post,
        serviceName: 'skev-render-trace',
        // The traced work has just ended and the user goes on, so the upload waits a turn.
        settled: () => new Promise((resolve) => setImmediate(resolve)),
      }),
      root: null,
    };
  };
  const follow = (present: PresentAccount | null) => {
    account?.spans?.abandon();
    account = present && open(present.scope);
    const spans = account?.spans;
    rpcTracing.install(
      spans ? { sessionId: launchId, getTracer: (name) => rpcTracerOf(spans.getTracer(name)) } : null,
    );
  };
  const stops = [
    deps.tracker.follow(follow),
    box.onCoordinatorReport((report, { scope }) => {
      const spans = account?.scope === scope ? account.spans : undefined;
      if (!spans) return;
      if (report.kind === 'gateway-post') recordGatewayPost(spans, report);
      if (report.kind === 'send-stage' && STEPS.includes(report.stage))
        recordClientSpan(spans, {
          ...report,
          name: `tamb.send.${report.stage}`,
          attributes: { 'tamb.attempt': report.attempt },
        });
    }),
  ];
  await deps.admission.getStatus();

  const beginRoot = ({ spans }: AccountTracing) => {
    if (!spans) return null;
    const span = spans.tracer.startSpan('tamb.gateway_window', { root: true });
    span.end(clock.now() + ROOT_MS);
    return { traceparent: traceparentOf(span), endsAt: clock.monotonicNow() + ROOT_MS };
  };
  installHostTracer({
    recordSendAck: (report) => account?.spans && recordSendAck(account.spans, report),
    traceRoot() {
      if (!account) return { traceparent: null, lifetimeMs: 10_000 };
      if (!account.root || account.root.endsAt <= clock.monotonicNow()) account.root = beginRoot(account);
      const { traceparent = null, endsAt = clock.monotonicNow() + ROOT_MS } = account.root ?? {};
      return { traceparent, lifetimeMs: endsAt - clock.monotonicNow() };
    },
  });

  const submitter = submitRenderTraces({
    identity: await readIdentity(facts, folder),
    readGpuCompositing: gpu.readGpuCompositing,
    async submit(submission, signal) {
      if (!account) throw new Error('nobody is signed in');
      await account.submit(submission, signal);
    },
    clock,
  });
  const file = openTraceFile(join(folder, 'render-traces.json'), {
    namesPath: join(folders.pages, COMPONENT_NAMES_FILE),
  });
  const host = createRenderTraceHost(
    [
      file.sink,
      submitter.traceSink,
      {
        accept(trace) {
          const summary = summarizeRenderTrace(trace);
          telemetry.record(RENDER_TRACE_SUMMARY_EVENT, 'info', {
            root_kind: boundedTelemetryToken(summary.rootKind),
            closed_by: boundedTelemetryToken(summary.closedBy),
            span_count: summary.spanCount,
            folded: summary.folded,
            dropped: summary.dropped,
            render_ms: Math.round(summary.renderMs),
            trace_ms: Math.round(summary.traceMs),
            top_component: boundedTelemetryToken(summary.topComponent?.toString()),
          });
        },
      },
    ],
    clock,
  );
  core.tracedPages.offerProbe(() => ({ ...host.probe(), file: file.stats(), upload: submitter.stats }));

  return {
    attach: (port) => void host.attach(port),
    async finish() {
      for (const stop of stops) stop();
      installHostTracer(null);
      rpcTracing.install(null);
      host.dispose();
      const spans = account?.spans;
      const lastFlush = createDeadlinePolicy({ name: 'tamb-last-spans', timeoutMs: LAST_FLUSH_MS, clock });
      await lastFlush.run(async () => spans?.flush()).catch(() => {});
      spans?.abandon();
    },
  };
}
