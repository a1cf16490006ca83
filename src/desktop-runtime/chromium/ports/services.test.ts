import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { text } from 'node:stream/consumers';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { Port } from '../../../foundation/ports/port.ts';
import type { Value } from '../../../foundation/ports/value.ts';
import { createPortRouter } from './portRouter.ts';
import { createServices } from './services.ts';

// Processes start slowly on a busy machine.
vi.setConfig({ testTimeout: 60_000 });

const echoService = `${import.meta.dirname}/testing/echoService.ts`;
const { pair } = createPortRouter();

type Arrival = { value: Value; ports: readonly Port[] };

/** Reads one value after the other, none missed. */
function readerOf(port: Port): () => Promise<Arrival> {
  const arrivals = new ReadableStream<Arrival>({
    start: (stream) => void port.onValue((value, ports) => stream.enqueue({ value, ports })),
  }).getReader();
  port.start();
  return async () => (await arrivals.read()).value!;
}
const closeOf = (port: Port) => new Promise<void>((resolve) => port.onClosed(resolve));

test('a service gets its first value with ports and answers over them, and its exit closes them all', async () => {
  const service = createServices().start(echoService, { name: 'echo', output: 'pipe' });
  const exit = new Promise<number>((resolve) => service.onExited(resolve));
  const output = text(service.output!);
  const [ours, theirs] = pair();
  const [idle, idleTheirs] = pair();
  // Both wait in the port that travels, and must reach its new holder first.
  const [far, near] = pair();
  ours.post({ bytes: new Uint8Array([7, 255]), nothing: null, absent: undefined }, [far]);
  ours.post('second');
  service.post('greeting', [theirs, idleTheirs]);

  const next = readerOf(ours);
  const first = await next();
  expect(first.value).toStrictEqual({ bytes: new Uint8Array([7, 255]), nothing: null });
  const second = await next();
  expect(second.value).toBe('second');
  const [made, returned] = first.ports.map(readerOf);
  expect((await made!()).value).toBe('from a port of my own');
  near.post('there and back');
  expect((await returned!()).value).toBe('there and back');

  const closes = Promise.all([ours, idle, first.ports[0]!].map(closeOf));
  ours.post(2);
  expect((await next()).value).toBe('last words');
  expect(await exit).toBe(2);
  await closes;
  expect(await output).toBe('greeting\n');

  const [late, lateTheirs] = pair();
  const lateClose = closeOf(late);
  service.post('too late', [lateTheirs]);
  await lateClose;
});

test('a service’s environment, which every command can read, holds no secret', async () => {
  vi.stubEnv('TAMB_HOST_GATEWAY_TOKEN', 'hunter2');
  vi.stubEnv('https_proxy', 'http://ada:hunter2@proxy:1');
  onTestFinished(() => void vi.unstubAllEnvs());
  const service = createServices().start(echoService, { name: 'echo', output: 'pipe' });
  // It is empty until the program has taken the place of its parent's copy.
  const environment = await vi.waitUntil(() => readFileSync(`/proc/${service.pid}/environ`, 'utf8'));
  service.stop();
  expect(environment).toContain('https_proxy=http://proxy:1');
  expect(environment).not.toContain('hunter2');
});

test('a service ends when its host is killed', async () => {
  const host = spawn(process.execPath, [`${import.meta.dirname}/testing/hostOfOne.ts`], {
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  await once(host.stdout, 'data');
  host.kill('SIGKILL');
  // The service writes to the same pipe, which closes with its last writer.
  await once(host.stdout, 'close');
});

test("a port of Node's own is refused, and a port sent along with it stays usable", () => {
  const [ours] = pair();
  const [, given] = pair();
  const foreign = new MessageChannel().port1 as unknown as Port;
  expect(() => ours.post('take these', [given, foreign])).toThrow('only a port of the runtime');
  expect(() => given.post('still mine')).not.toThrow();
  expect(() => ours.post({ port: foreign } as unknown as Value)).toThrow('MessagePort');
});
