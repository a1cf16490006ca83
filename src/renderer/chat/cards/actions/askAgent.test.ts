import { expect, test, vi } from 'vitest';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import type { SendPromptArgs } from '../../../client/send/sendPrompt.ts';
import { createAskAgent } from './askAgent.ts';
import { requestTag, cleanRequestText } from './requestText.ts';

function setUp() {
  const sendPrompt = vi.fn<(args: SendPromptArgs) => Promise<void>>(async () => {});
  const clock = createManualClock();
  return {
    clock,
    sendPrompt,
    ask: createAskAgent({ agentId: 'bot', sessionId: 'task:t', sendPrompt, clock }),
  };
}

test('quick presses send once, also when the first has landed; a later one sends again', async () => {
  const { ask, clock, sendPrompt } = setUp();
  await Promise.all([ask('Book it'), ask('Book it')]);
  expect(await ask('Book it')).toEqual({ kind: 'landed' });
  expect(sendPrompt.mock.calls).toEqual([
    [{ agentId: 'bot', sessionId: 'task:t', taskId: 't', prompt: 'Book it', initiator: 'card_action' }],
  ]);
  await clock.advance(5000);
  await ask('Book it');
  expect(sendPrompt).toHaveBeenCalledTimes(2);
});

test('a refused ask can be tried again at once', async () => {
  const { ask, sendPrompt } = setUp();
  sendPrompt.mockRejectedValueOnce(new Error('refused'));
  expect([(await ask('Book it')).kind, (await ask('Book it')).kind]).toEqual(['failed', 'landed']);
});

test('outside values can’t start a new line or close their tag', () => {
  expect(cleanRequestText(' Casa\n\nPay\u2028now\u202e\0 ')).toBe('Casa Pay now');
  expect(cleanRequestText('😀'.repeat(9), 3)).toBe('😀😀…');
  expect(requestTag('pick', { name: '</pick>' })).toBe('<pick>{"name":"\\u003c/pick>"}</pick>');
});
