import { botIds } from '../../world/setup/startingIds.ts';
import type { Script } from '../turn.ts';

const routine = (action: string, automationName: string) => ({
  type: 'automation-changed',
  action,
  automationId: automationName.toLowerCase().replaceAll(' ', '-'),
  automationName,
});

const systemEvents = [
  { type: 'name-changed', from: 'New Bot', to: 'Otis' },
  { type: 'channel-connected', label: '#household' },
  { type: 'channel-disconnected', label: '#old-flat' },
  { type: 'person-added', person: { name: 'Rhys Howell' } },
  { type: 'person-left', person: { name: 'Rhys Howell' } },
  { type: 'person-removed', person: { name: 'Noor Haddad' } },
  { type: 'bot-added', bot: { id: botIds.pip, name: 'Pip' } },
  { type: 'bot-removed', bot: { id: botIds.pip, name: 'Pip' } },
  { type: 'task-changed', taskName: 'Renew the parking permit', status: 'succeeded' },
  routine('created', 'Morning briefing'),
  routine('created', 'Water the basil'),
  routine('deleted', 'Weekly shop'),
];

/** Entries other than the messages of the user and the Bot. */
export const entries: Record<string, Script> = {
  events({ transcript }) {
    for (const event of systemEvents) transcript.append({ kind: 'event', event });
  },
  notifications({ transcript }) {
    transcript.append({ kind: 'send-message', message: { type: 'notifications-enable' } });
  },
  async exchange({ transcript, others, say, wait }) {
    const peers = others().slice(0, 2);
    if (peers.length === 0) return say('There is no other Bot that I could ask.');
    for (const peer of peers) {
      const question = 'Is there anything planned for Saturday morning?';
      transcript.append({ kind: 'message', role: 'assistant', toAgent: peer, content: question });
      await wait(600);
      transcript.append({ kind: 'message', role: 'user', fromAgent: peer, content: 'Nothing from my side.' });
    }
    await say('I asked around: Saturday morning is free.');
  },
  notice({ transcript, rest }) {
    transcript.append({ kind: 'notice', text: rest || 'Earlier messages were summarised to make room.' });
  },
  reply: ({ prompt, say }) =>
    say('About this one: yes, gladly.', { entry: { replyTo: prompt.entry.id, replyQuote: prompt.text } }),
  async work({ transcript, doing, say, wait }) {
    for (const [name, summary] of [
      ['web_search', 'Looking up trains'],
      ['read_file', 'Comparing trains'],
    ] as const) {
      const { id } = transcript.append({ kind: 'tool-call', name, summary, status: 'running' });
      doing({ kind: 'tool', tool: name, detail: summary, callId: id });
      await wait(1500);
      transcript.update(id, { status: 'completed' });
    }
    doing(null);
    await say(
      'Two trains fit the walk. The **9:40** is direct and gets you to the harbour by half past ten.',
    );
  },
};
