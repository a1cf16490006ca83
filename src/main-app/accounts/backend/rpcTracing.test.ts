import { Code, ConnectError, createClient, createRouterTransport } from '@connectrpc/connect';
import { expect, test } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { AccountMethods } from '../../../proto/duzaziru/v1/account_pb.js';
import { AnalyticsMethods } from '../../../proto/duzaziru/v1/analytics_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { createRpcTracing, type TracingHost } from './rpcTracing.ts';

/** Writes down each span as it ends. */
function openRecorder(policy: { enabled: boolean; sampleRatio: number }) {
  const ended: string[] = [];
  const host: TracingHost = {
    getPolicy: () => policy,
    getTracer: () => ({
      startSpan(name, { parent }) {
        const facts = [name.replace('duzaziru.v1.', ''), ...(parent ? ['in window'] : [])];
        return {
          setAttributes: (attributes) => void facts.push(...Object.values(attributes).map(String)),
          fail: (errorClass) => void facts.push(`failed ${errorClass}`),
          end: () => void ended.push(facts.join(', ')),
          traceHeaders: () => ({ traceparent: name }),
        };
      },
    }),
  };
  return { host, ended };
}

test('a window traces every call under one root, whatever the policy says', async () => {
  const clock = createManualClock();
  const { host, ended } = openRecorder({ enabled: true, sampleRatio: 0.5 });
  const tracing = createRpcTracing({ clock, random: () => 0.5 });
  const seen: unknown[] = [];
  const transport = createRouterTransport(
    ({ service }) => {
      service(serviceOf('duzaziru.v1.DashboardService', AccountMethods), {
        getMe(_, { requestHeader }) {
          seen.push(requestHeader.get('traceparent'));
          return {};
        },
        getTeams() {
          throw new ConnectError('no', Code.PermissionDenied);
        },
      });
      service(serviceOf('duzaziru.v1.AnalyticsService', AnalyticsMethods), { trackEvents: () => ({}) });
    },
    { transport: { interceptors: [tracing.interceptor] } },
  );
  const dashboard = createClient(serviceOf('duzaziru.v1.DashboardService', AccountMethods), transport);
  const analytics = createClient(serviceOf('duzaziru.v1.AnalyticsService', AnalyticsMethods), transport);

  expect(tracing.startRpcTraceWindow()).toBe(false);
  tracing.install(host);
  await dashboard.getMe({});
  expect(tracing.startRpcTraceWindow()).toBe(true);
  await dashboard.getMe({});
  await dashboard.getTeams({}).catch(() => {});
  await analytics.trackEvents({});
  expect(tracing.startRpcTraceWindow()).toBe(true);
  await clock.advance(60 * 60_000);
  await dashboard.getMe({});

  expect(ended).toEqual([
    'DashboardService/GetMe, in window, response-complete',
    'DashboardService/GetTeams, in window, PermissionDenied, failed PermissionDenied',
    'tamb.rpc.trace_window',
    'tamb.rpc.trace_window',
  ]);
  expect(seen).toEqual([null, 'duzaziru.v1.DashboardService/GetMe', null]);
});
