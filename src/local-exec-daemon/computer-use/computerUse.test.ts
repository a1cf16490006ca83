import { readdirSync, statSync, utimesSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { callTool } from '../executor/testing/callTool.ts';
import { executorBench } from '../executor/testing/executorBench.ts';
import { scratchFolder } from '../files/testing/scratchFolder.ts';
import { createComputerUseToolSet } from './computerUseToolSet.ts';

/** The user has allowed Paint. */
function mac(screenshotFolder = scratchFolder()) {
  const command = {
    program: process.execPath,
    args: [join(import.meta.dirname, 'testing/scriptedHelper.ts')],
  };
  const bench = executorBench({
    toolSets: [createComputerUseToolSet({ findHelper: async () => command, screenshotFolder })],
  });
  const approvalId = bench.approve('use-app', 'com.example.paint');
  return (tool: string, input: unknown) => callTool(bench, `computer_${tool}`, input, { approvalId });
}

test('a call reaches only the application that the user has allowed', async () => {
  const call = mac();
  const inPaint = { done: { heard: { x: 1, pid: 10, bundle_id: 'com.example.paint' } } };
  expect(
    await call('click', { x: 1, app_index: 0, pid: 11, app_name: 'Bank', bundle_id: 'com.example.bank' }),
  ).toEqual(inPaint);
  expect(await call('get_app_state', { x: 1, app_name: 'PAINT' })).toEqual(inPaint);
  expect(await call('click', { app_index: 1 })).toEqual({
    ask: { bundleId: 'com.example.bank', name: 'Bank' },
  });
  expect(await call('open_app', { bundle_id: 'com.example.idle' })).toMatchObject({
    ask: { name: 'com.example.idle' },
  });
  for (const input of [
    { pid: 12 },
    { pid: 99 },
    { pid: 10, app_name: 'Bank' },
    { bundle_id: '" || x' },
    {},
    5,
  ])
    expect(await call('open_app', input)).toHaveProperty('error');
});

test('each failure of the helper is reported, and the next call works', async () => {
  const call = mac();
  const needsPermission = { content: [{ text: 'recovery=request_permission' }] };
  const failures: [object, string][] = [
    [{ exitCode: 77 }, 'refused Orvo Bot as its parent process'],
    [{ reply: { error: { message: 'no' } } }, 'rejected the call: no'],
    [{ reply: { result: 5 } }, 'malformed result'],
    [{ reply: { result: { ...needsPermission, isError: true } } }, 'Screen Recording'],
  ];
  for (const [input, text] of failures)
    expect(await call('click', { app_index: 0, ...input })).toEqual({ error: expect.stringContaining(text) });
  expect(await call('click', { app_index: 0, reply: { result: needsPermission } })).toEqual({
    done: needsPermission,
  });
});

test('screenshots are saved privately and named in the result, and only old ones are removed', async () => {
  const [old, fresh] = ['computer-0000000000000000.png', 'computer-1111111111111111.png'];
  const folder = scratchFolder({ [old]: '', [fresh]: '', 'mine.png': '' });
  for (const name of [old, 'mine.png']) utimesSync(join(folder, name), 1, 1);
  const image = { type: 'image', data: btoa('x'), mimeType: 'image/jpeg' };
  const note = { type: 'text', text: expect.stringMatching(/^Screenshot saved to .*computer-\w{16}\.jpg$/) };
  expect(
    await mac(folder)('screenshot', { app_index: 0, reply: { result: { content: [image, image] } } }),
  ).toEqual({
    done: { content: [image, note, image, note] },
  });
  const { saved = [], kept } = Object.groupBy(readdirSync(folder), (name) =>
    name.endsWith('.jpg') ? 'saved' : 'kept',
  );
  expect([kept, saved.map((name) => statSync(join(folder, name)).mode & 0o777)]).toEqual([
    [fresh, 'mine.png'],
    [0o600, 0o600],
  ]);
});
