import { act } from 'react';
import { expect, test } from 'vitest';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { createActionRunner } from './actionRunner.ts';
import { type SaveRunner, useSingleFlightSave } from './useSingleFlightSave.ts';

test('of overlapping runs, the newest one says whether it failed', async () => {
  const runs: PromiseWithResolvers<void>[] = [];
  const runner = createActionRunner((_row: string) => {
    const run = Promise.withResolvers<void>();
    runs.push(run);
    return run.promise;
  });
  const [first, second] = [runner.attempt('a'), runner.attempt('b')];
  runs[0]!.reject(new Error('old'));
  expect(await first).toBe(false);
  expect(runner.state.get()).toEqual({ isPending: true, pendingArgs: ['b'], failure: null });
  runs[1]!.reject(new Error('new'));
  expect(await second).toBe(false);
  expect(runner.state.get()).toMatchObject({
    isPending: false,
    pendingArgs: null,
    failure: { message: 'new' },
  });
});

test('only one save runs at a time, and its error shows only words meant for the user', async () => {
  let runner!: SaveRunner;
  const Form = () => {
    runner = useSingleFlightSave();
    return null;
  };
  await mount(<Form />);
  const { promise, reject } = Promise.withResolvers<void>();
  const answers: Promise<boolean>[] = [];
  await act(async () =>
    answers.push(
      runner.run(() => promise, 'It failed.'),
      runner.run(async () => {}, 'x'),
    ),
  );
  expect([runner.isSaving, await answers[1]]).toEqual([true, false]);

  const display = { title: 't', detail: 'The name is taken.' };
  await act(async () => reject(new ClientError({ code: 'a/b', boundary: 'host', retry: null, display })));
  expect([await answers[0], runner.isSaving, runner.error]).toEqual([false, false, 'The name is taken.']);
  await act(async () => answers.push(runner.run(() => Promise.reject(new Error('E17')), 'It failed.')));
  expect(runner.error).toBe('It failed.');
});
