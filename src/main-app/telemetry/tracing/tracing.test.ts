import { ROOT_CONTEXT } from '@opentelemetry/api';
import { AlwaysOnSampler } from '@opentelemetry/sdk-trace-base';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { realClock } from '../../../foundation/clock.ts';
import { openTestApp } from '../../../local-cloud/testing/testApp.ts';
import { type LocalCloud, startLocalCloud } from '../../../local-cloud/startLocalCloud.ts';
import { createDesktopTracerProvider } from './desktopTracer.ts';
import { PresetIdGenerator } from './presetIds.ts';
import { recordClientSpan, recordGatewayPost, recordSendAck } from './spanRecorders.ts';

let cloud: LocalCloud;
beforeEach(async () => {
  cloud = await startLocalCloud();
});
afterEach(() => cloud.stop());

const traceId = '0123456789abcdef0123456789abcdef';
const traceparent = `00-${traceId}-00000000000000aa-01`;

async function openTracer(getAccessToken?: () => Promise<string>) {
  const app = await openTestApp(cloud);
  return createDesktopTracerProvider({
    backendUrl: `${cloud.addresses.backend}/`,
    fetch,
    getAccessToken: getAccessToken ?? (async () => app.tokens.accessToken),
    appVersion: '1.2.3',
    platform: 'linux',
    rootSampler: new AlwaysOnSampler(),
    tracerName: 'tamb-desktop',
    idGenerator: new PresetIdGenerator(),
    clock: realClock,
  })!;
}

interface Span {
  name: string;
  spanId: string;
  traceId: string;
  parentSpanId: string;
  durationMs: number;
  attributes: Record<string, unknown>;
  flags: number;
  status: object;
}
const exports = async () =>
  (await cloud.control.calls({ call: '/v1/traces' })).flatMap(
    ({ body }) => body as { resource: object; scope: string; spans: Span[] }[],
  );

test('spans of a send continue the page’s trace, under the ids that they were given', async () => {
  const tracer = await openTracer();
  recordSendAck(tracer, {
    traceparent,
    enterEpochMs: 1_000_000,
    ackMs: 30_000,
    outcome: 'timeout',
    isFork: false,
    attachmentCount: 2,
    commitOffsetMs: 5,
    commitMs: 7,
  });
  const post = { rootTraceparent: traceparent, startEpochMs: 1, durationMs: -5, isError: true };
  recordGatewayPost(tracer, { ...post, method: 'sendPrompt', spanId: '00000000000000bb' });
  recordGatewayPost(tracer, { ...post, method: 'sendPrompt', spanId: '0000000000000000' });
  recordClientSpan(tracer, { name: 'none', traceparent: 'Ann’s diary', startEpochMs: 1, durationMs: 1 });
  tracer
    .getTracer('other')
    .startSpan('Ann’s diary', { attributes: { title: 'diary' } }, ROOT_CONTEXT)
    .end();
  await tracer.flush();

  const [own, other] = await exports();
  expect(own?.resource).toMatchObject({ 'service.name': 'tamb-desktop', 'service.version': '1.2.3' });
  expect(own?.spans).toMatchObject([
    {
      name: 'tamb.send.ack',
      parentSpanId: '00000000000000aa',
      durationMs: 30_000,
      flags: 0x301,
      status: { code: 2, message: 'timeout' },
    },
    { name: 'commit-attachments', durationMs: 7, attributes: { 'tamb.attachment_count': 2 } },
    { name: 'tamb.gateway_post.sendPrompt', spanId: '00000000000000bb', durationMs: 0, status: { code: 2 } },
  ]);
  expect(own?.spans.every((span) => span.traceId === traceId)).toBe(true);
  expect(other).toMatchObject({ scope: 'other', spans: [{ name: 'other', attributes: {} }] });
  expect(other?.spans[0]?.spanId).not.toBe('00000000000000bb');
});

test('nothing is posted without an account, and what waits when the account leaves is dropped', async () => {
  const signedOut = await openTracer(async () => '');
  signedOut.tracer.startSpan('one').end();
  const flushed = signedOut.flush().catch(() => {});
  const left = await openTracer();
  left.tracer.startSpan('two').end();
  left.abandon();
  signedOut.abandon();
  await flushed;
  expect(await exports()).toEqual([]);
});
