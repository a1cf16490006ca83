import type { Script } from '../scripted-bot/turn.ts';

const shows =
  (message: Record<string, unknown>): Script =>
  ({ transcript, speaker, prompt }) => {
    transcript.append({
      kind: 'send-message',
      message,
      ...(speaker.id !== prompt.agentId && { author: speaker }),
    });
  };

export const appearance = shows({ type: 'appearance-picker' });

export const resources = shows({ type: 'bot-resources', tab: 'files' });

const publishCard = shows({
  type: 'publish-approval',
  request: {
    secrets: [
      { name: 'ALMANAC_KEY', revision: 1 },
      { name: 'TRAINS_TOKEN', revision: 3 },
    ],
  },
});

/** The card's answers come as prompts that begin with the same word. */
export const publish: Script = (turn) => {
  if (turn.rest === '') return publishCard(turn);
  return turn.say(
    turn.rest.startsWith('declined') ? 'I’ll stay yours alone.' : 'A real Bot would go to your team now.',
  );
};
