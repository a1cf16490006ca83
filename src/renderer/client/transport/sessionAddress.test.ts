import { expect, test, vi } from 'vitest';
import { realClock } from '../../../foundation/clock.ts';
import { openTestClient } from '../testing/testClient.ts';
import { createTestHost } from '../testing/testHost.ts';

test.each([
  ['task:t', { sessionId: '', taskId: 't' }],
  ['their/own/task:t', { sessionId: 'their/own', taskId: 't' }],
  ['their/own', { sessionId: 'their/own' }],
])(
  'what is written in the chat %s reaches its conversation, and names the thread',
  async (sessionId, address) => {
    const host = createTestHost();
    const { answers, agentId } = host.coordinatorOf('ada');
    const [sent, asked, uploaded] = [vi.fn(answers.sendPrompt), vi.fn(() => null), vi.fn(() => null)];
    Object.assign(answers, { sendPrompt: sent, dismissWidget: asked });
    host.handlers.preuploadStagedAttachment = uploaded;
    const { client } = await openTestClient(host, realClock);

    await client.sendJournal.sendPrompt({ agentId, sessionId, prompt: 'Hello' });
    await client.source.dismissWidget({ agentId, sessionId, entryId: 'e' });
    await client.desktop.preuploadStagedAttachment({ agentId, sessionId, path: '/f', filename: 'f' });
    expect(sent).toHaveBeenCalledWith(expect.objectContaining(address));
    expect(asked).toHaveBeenCalledWith({ agentId, entryId: 'e', sessionId: address.sessionId });
    expect(uploaded).toHaveBeenCalledWith(expect.objectContaining({ agentId, sessionId: address.sessionId }));
  },
);
