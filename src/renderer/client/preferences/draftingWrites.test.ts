import { expect, test } from 'vitest';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { createDraftingWrites } from './draftingWrites.ts';

test('a write shows until the roster changes, also when an earlier one fails', async () => {
  const refusal = new ClientError({ code: 'source/transport-failure', boundary: 'host', retry: null });
  const drafting = createDraftingWrites({
    setAgentDraftingDisabled: ({ isDisabled }) =>
      isDisabled ? Promise.resolve(null) : Promise.reject(refusal),
  });
  const writes = [false, true].map((isDisabled) =>
    drafting.setDisabled('a', { isDisabled, summaryIsDisabled: false }),
  );
  expect(await Promise.all(writes)).toEqual([false, true]);
  drafting.noteRoster(new Map([['a', {}]]));
  expect(drafting.writes.get().get('a')?.isDisabled).toBe(true);
  drafting.noteRoster(new Map([['a', { draftingDisabled: true }]]));
  expect(drafting.writes.get().size).toBe(0);
});
