import { expect, test } from 'vitest';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { withLostWriteCheck } from './withLostWriteCheck.ts';

const failed = (code: string) => new ClientError({ code, boundary: 'host', retry: null });
const lost = failed('source/transport-failure');

test('a write with a lost answer fails only if the list lacks it, even if the list is unreachable at first', async () => {
  const outcomeOf = async (error: Error, ...answers: (string[] | Error)[]) => {
    let looks = 0;
    const read = async () => {
      const answer = answers[looks++]!;
      if (answer instanceof Error) throw answer;
      return answer;
    };
    const list = await withLostWriteCheck(Promise.reject(error), read, (now) => now.includes('new')).catch(
      (thrown: unknown) => thrown,
    );
    return [list, looks];
  };
  expect(await outcomeOf(lost, ['old', 'new'])).toEqual([['old', 'new'], 1]);
  expect(await outcomeOf(lost, ['old'])).toEqual([lost, 1]);
  expect(await outcomeOf(lost, lost, ['new'])).toEqual([['new'], 2]);
  // The list would be that of the account that has signed in since.
  const left = failed('client/account-changed');
  expect(await outcomeOf(left, ['new'])).toEqual([left, 0]);
});
