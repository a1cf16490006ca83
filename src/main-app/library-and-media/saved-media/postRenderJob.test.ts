import { expect, test } from 'vitest';
import { createRuntimeDouble } from '../../../desktop-runtime/double/runtimeDouble.ts';
import { text } from '../../../foundation/validate/namedValidators.ts';
import { rpcObject } from '../../../foundation/validate/rpcValidator.ts';
import { postRenderJob, RENDER_JOB_CHANNEL } from './postRenderJob.ts';

test('a render job takes the page’s first answer, and none once it is cancelled', async () => {
  const { runtime, page: handsOf } = createRuntimeDouble({
    world: { graphics: { features: { rasterization: 'enabled_force' }, devices: null } },
  });
  const { page } = runtime.windows.open({ title: '', content: { width: 1, height: 1 }, page: {} });
  handsOf(page)
    .bridge()
    .onTold(RENDER_JOB_CHANNEL, (job, [port]) => {
      for (const drawn of [JSON.stringify(job), 'again']) port!.postMessage({ drawn });
    });
  const job = { order: { width: 7 }, reply: rpcObject({ drawn: text }) };
  expect(await postRenderJob(runtime, page, job)).toEqual({ drawn: '{"width":7,"gpuRaster":true}' });
  expect(await postRenderJob(runtime, page, job, AbortSignal.abort())).toBeNull();
  expect(await postRenderJob(runtime, page, { ...job, reply: rpcObject({ other: text }) })).toBeNull();
});
