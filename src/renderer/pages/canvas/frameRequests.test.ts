import { expect, test } from 'vitest';
import { createFrameRequests } from './frameRequests.ts';

test('a canvas gets all of its many pictures, a few at a time', async () => {
  const requests = createFrameRequests();
  const answers: (() => void)[] = [];
  const given: number[] = [];
  for (let picture = 0; picture < 20; picture++)
    requests.answer(async () => {
      await new Promise<void>((resolve) => answers.push(resolve));
      given.push(picture);
      if (picture === 3) throw new Error('There is no such file.');
    });
  expect(answers).toHaveLength(16);
  for (const answer of answers.splice(0)) answer();
  await expect.poll(() => answers.length).toBe(4);
  for (const answer of answers) answer();
  await expect.poll(() => given).toHaveLength(20);
});
