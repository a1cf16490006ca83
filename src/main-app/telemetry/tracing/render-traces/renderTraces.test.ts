import { expect, test } from 'vitest';
import type { RenderTrace } from '../../../../contracts/host/renderTrace.ts';
import { parseRenderTraceMessage } from './parseMessage.ts';
import { summarizeRenderTrace } from './summary.ts';
import { describeRoot, renderTraceToOtlpSpans } from './traceSpans.ts';

const commit = { kind: 'commit', priority: 'normal', isCapped: false } as const;
const render = (component: number) => ({ kind: 'render', component, phase: 'mount' }) as const;
const span = (
  id: number,
  parent: number | null,
  detail: RenderTrace['spans'][number]['detail'],
  selfMs = 1,
) => ({
  id,
  parent,
  startMs: 10,
  durationMs: 2,
  selfMs,
  detail,
});
const trace: RenderTrace = {
  version: 2,
  id: 'abc-1',
  root: {
    kind: 'navigation',
    action: 'open',
    surface: 'overlay',
    entrypointId: 'settings/overlay',
    startMs: 5,
  },
  endMs: 25,
  epochOffsetMs: 1_800_000_000_000.25,
  closedBy: 'quiet',
  spans: [
    span(1, null, commit, 0),
    span(2, 1, render(7), 3),
    span(3, 2, render(8), 4),
    span(4, 2, render(7), 2),
  ],
  folded: 0,
  dropped: 1,
  measures: [],
  lastCommitMs: 7,
  commitCount: 1,
  renderSelfMs: 9,
  sampleRate: 1,
};
const boot: RenderTrace = { ...trace, root: { kind: 'boot', startMs: 0 } };
const idsOf = (of: RenderTrace) =>
  renderTraceToOtlpSpans(of, describeRoot(of.root)).map(({ spanId }) => spanId);

test.each([
  ['render', JSON.stringify(trace)],
  ['boot', JSON.stringify({ boot })],
  ['not-a-string', { ...trace }],
  ['not-json', '{'],
  ['unsupported-version', JSON.stringify({ ...trace, version: 3 })],
  ['not-a-trace', JSON.stringify({ boot, more: 1 })],
  ['not-a-trace', JSON.stringify(boot)],
  ['not-a-trace', JSON.stringify({ ...trace, root: { ...trace.root, entrypointId: 'Ann’s diary' } })],
])('a message is taken as “%s”', (expected, message) => {
  const parsed = parseRenderTraceMessage(message);
  expect(parsed.kind === 'rejected' ? parsed.reason : parsed.kind).toBe(expected);
});

test('fields that a page adds to a trace are dropped', () => {
  const parsed = parseRenderTraceMessage(JSON.stringify({ ...trace, title: 'Ann’s diary' }));
  expect(parsed).toEqual({ kind: 'render', trace });
});

test('the summary names the component that rendered the longest by itself', () => {
  expect(summarizeRenderTrace(trace)).toMatchObject({ renderMs: 9, traceMs: 20, topComponent: 7 });
  expect(summarizeRenderTrace({ ...trace, spans: [] })).toMatchObject({
    renderMs: 0,
    topComponent: undefined,
  });
});

test('spans keep their ids and parents, and hang under the root when their parent was left out', () => {
  expect(idsOf(trace)).toEqual(idsOf(trace));
  const many = Array.from({ length: 600 }, (_, index) =>
    span(index + 10, index === 0 ? 9999 : 10, render(1)),
  );
  const [root, first, second, ...rest] = renderTraceToOtlpSpans(
    { ...trace, spans: many },
    describeRoot(trace.root),
  );
  expect([first?.parentSpanId, second?.parentSpanId]).toEqual([root?.spanId, first?.spanId]);
  expect([rest.length, root?.attributes.dropped]).toEqual([498, 101]);
  expect(root?.startNs).toBe(1_800_000_000_005_250_000n);
});

test('measures for the page alone are neither sent nor counted as dropped', () => {
  const call = { edge: 'main', method: 'getThemeState', ok: true, failureCode: null };
  const inner = ([{ kind: 'publish' }, { kind: 'rpc', ...call }] as const).map((detail) => ({
    startMs: 1,
    durationMs: 1,
    detail,
  }));
  const spans = renderTraceToOtlpSpans({ ...trace, spans: [], measures: inner }, describeRoot(trace.root));
  expect(spans.map(({ name, attributes }) => [name, attributes.dropped])).toEqual([
    ['skev.render_trace.navigation', 1],
  ]);
});
