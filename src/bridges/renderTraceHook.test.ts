import { runInNewContext } from 'node:vm';
import { expect, test } from 'vitest';

const { default: script } = await import('./renderTraceHook.ts?script');

interface Page {
  __skevRenderTraceSampleRate?: unknown;
  __REACT_DEVTOOLS_GLOBAL_HOOK__?: { inject(renderer: unknown): number; renderers: Map<number, unknown> };
  [sessionKey]?: unknown;
}
const sessionKey = Symbol.for('skev.render-trace.session');

function run(page: Page) {
  runInNewContext(script, page);
  return { session: page[sessionKey], hook: page.__REACT_DEVTOOLS_GLOBAL_HOOK__ };
}

test.each([undefined, 0, 1.5, '1', Number.NaN])('a sample rate of %s installs nothing', (rate) => {
  expect(run({ __skevRenderTraceSampleRate: rate })).toEqual({ session: undefined, hook: undefined });
});

test('a sampled page keeps the renderers that register with it', () => {
  const { session, hook } = run({ __skevRenderTraceSampleRate: 1 });
  expect(session).toEqual({ sampleRate: 1 });
  expect([hook?.inject('a'), hook?.inject('b')]).toEqual([1, 2]);
  expect(hook?.renderers.get(2)).toBe('b');
});

test('a developer tool that is already installed isn’t replaced', () => {
  const tool = { inject: () => 7, renderers: new Map() };
  const { session, hook } = run({ __skevRenderTraceSampleRate: 0.5, __REACT_DEVTOOLS_GLOBAL_HOOK__: tool });
  expect(session).toEqual({ sampleRate: 0.5 });
  expect(hook).toBe(tool);
});
