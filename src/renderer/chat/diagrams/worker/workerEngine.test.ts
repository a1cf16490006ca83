import { expect, test, vi } from 'vitest';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import type { DiagramRequest } from '../diagramResult.ts';
import { answerRequest } from './answerRequest.ts';
import { createWorkerEngine, type DiagramWorker } from './workerEngine.ts';

test('a layout that overruns is stopped, and the diagrams behind it are still answered', async () => {
  const clock = createManualClock();
  const life: string[] = [];
  const engine = createWorkerEngine(() => {
    life.push('started');
    const worker: DiagramWorker = {
      onmessage: null,
      onerror: null,
      terminate: () => void life.push('ended'),
      postMessage(request: DiagramRequest) {
        if (request.code !== 'endless')
          Reflect.apply(worker.onmessage ?? (() => {}), worker, [
            { data: answerRequest(request, { width: () => 10 }) },
          ]);
      },
    };
    return worker;
  }, clock);

  const results = ['endless', 'graph TD\nA -->', 'graph TD\nA'].map((code) =>
    engine.render({ code, fontFamily: 'serif' }),
  );
  await vi.waitUntil(() => life.length > 0);
  await clock.advance(60_000);
  expect(await Promise.all(results)).toMatchObject([
    { reason: 'too-large' },
    { reason: 'unsupported-syntax', diagramType: 'flowchart' },
    { kind: 'rendered' },
  ]);
  expect(life).toEqual(['started', 'ended', 'started']);
});
