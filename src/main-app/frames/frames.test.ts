import { expect, test, vi } from 'vitest';
import { createRuntimeDouble } from '../../desktop-runtime/double/runtimeDouble.ts';
import { frameAddressOf } from '../../foundation/frames/contentFrames.ts';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import { watchHungFrames } from './hungFrames.ts';
import { buildMcpAppCsp } from './mcpAppCsp.ts';
import { createMcpAppServer } from './stagedApps.ts';
import { createStagedDocumentServer } from './stagedDocuments.ts';
import { watchVisualizationMemory } from './visualizationMemory.ts';

test('an app can reach the public hosts that it declares, but add nothing else to its policy', () => {
  const domains = [
    'https://api.example.com',
    'wss://*.example.com:8443',
    '*',
    'https:',
    'https://*.com',
    'https://*',
    'http://plain.example.com',
    'https://10.0.0.1',
    'https://localhost:8080',
    'https://printer.local',
    'https://tamb-canvas.invalid',
    'https://a.example; script-src *',
    'https://a.example, default-src *',
    "'unsafe-eval'",
  ];
  const directive = (name: string) =>
    buildMcpAppCsp({ connectDomains: domains })
      .split('; ')
      .find((one) => one.startsWith(`${name} `));
  expect(directive('connect-src')).toBe(
    "connect-src 'self' https://api.example.com wss://*.example.com:8443",
  );
  expect(directive('frame-src')).toBe("frame-src 'none'");
  expect(directive('base-uri')).toBe("base-uri 'self'");
});

test('a staged document is served until newer ones displace it, its gate closes or the account departs', async () => {
  let isOn = true;
  const { stage, serve, clear } = createStagedDocumentServer(() => isOn);
  const statusOf = async (url: string) => (await serve(new Request(url))).status;
  const [first, second] = [stage('first').frameUrl, stage('second').frameUrl];
  for (let more = 0; more < 31; more += 1) stage('more');
  expect(await Promise.all([statusOf(first), statusOf(second)])).toEqual([404, 200]);
  const answer = await serve(new Request(second));
  expect([await answer.text(), answer.headers.get('cache-control')]).toEqual(['second', 'no-store']);
  isOn = false;
  expect(await statusOf(second)).toBe(404);
  isOn = true;
  clear();
  expect(await statusOf(second)).toBe(404);
});

test('text from a tool’s call can’t end our script, which comes first in an app’s document', async () => {
  const { stage, serve } = createMcpAppServer(() => true);
  const globals = { toolInput: '</script><script>forged()</script>' };
  const { frameUrl, activationKey } = stage({
    html: '<!doctype html><script>own()</script>',
    openAiGlobalsJson: JSON.stringify(globals),
  });
  const html = await (await serve(new Request(frameUrl))).text();
  const scripts = html.split('<script>').slice(1);
  expect(html.startsWith('<!doctype html><script>')).toBe(true);
  expect(scripts.map((script) => script.includes('forged()'))).toEqual([false, true, false]);
  expect(scripts.map((script) => script.includes(activationKey))).toEqual([true, false, false]);
});

const visualization = frameAddressOf('tamb-visualization://visualization/1', 'a'.repeat(24));
const canvas = frameAddressOf('tamb-canvas://canvas/1', 'b'.repeat(24));

function openWindow(frames: { url: string; answer?: () => Promise<void> }[]) {
  const double = createRuntimeDouble();
  const window = double.runtime.windows.open({
    title: 'Main',
    content: { width: 800, height: 600 },
    page: {},
  });
  const ended: string[] = [];
  double
    .page(window.page)
    .holdContent(
      frames.map(({ url, answer = async () => {} }) => ({ url, answer, end: () => void ended.push(url) })),
    );
  return { ...double, window, ended, clock: createManualClock() };
}

test('only the frame that takes too much memory is killed, and a failed kill is logged and retried', async () => {
  const { runtime, world, window, clock } = openWindow([{ url: visualization }, { url: canvas }]);
  const process = (pid: number, memoryMb: number, frameUrls: string[]) => ({
    pid,
    kind: 'renderer',
    memoryKb: memoryMb * 1024,
    cpuMs: 0,
    frameUrls,
  });
  const elsewhere = canvas.replace('b', 'c');
  world.processes = [
    process(1, 4000, ['https://app.tamb.invalid/']),
    process(2, 2000, [visualization]),
    process(3, 2000, [elsewhere]),
    process(4, 100, [canvas]),
  ];
  const kill = vi.fn(() => {
    throw new Error('not permitted');
  });
  const lines: string[] = [];
  let isOn = false;
  const log = (line: string) => void lines.push(line);
  const isEnabled = () => isOn;
  watchVisualizationMemory(window, { processes: runtime.life.processes, isEnabled, clock, kill, log });
  await clock.advance(10_000);
  expect(kill).not.toHaveBeenCalled();
  isOn = true;
  await clock.advance(20_000);
  expect(kill.mock.calls).toEqual([[2], [2]]);
  expect(lines[0]).toBe('visualization-memory: could not kill renderer pid=2: not permitted');
});

test('a frame that gives no answer is ended, and one that has gone by itself is left alone', async () => {
  const { window, ended, clock } = openWindow([
    { url: visualization, answer: () => new Promise(() => {}) },
    { url: canvas, answer: () => Promise.reject(new Error('gone')) },
  ]);
  watchHungFrames(window, clock);
  await clock.advance(19_000);
  expect(ended).toEqual([]);
  await clock.advance(2000);
  expect(ended).toEqual([visualization]);
});
