import type { Script } from '../scripted-bot/turn.ts';

interface Offer {
  connector: string;
  reason: string;
}

const CALENDAR: Offer = { connector: 'calendar', reason: 'To see when you are free on Friday' };
const DRIVE: Offer = { connector: 'drive', reason: 'To find the recipe that you saved' };

const offers = new Map<string, { says: string; offers: readonly Offer[] }>([
  ['locked', { says: 'I can find a time myself, once I may see your calendar.', offers: [CALENDAR] }],
  ['new', { says: 'The recipe must be in your files. May I look?', offers: [DRIVE] }],
  [
    'open',
    { says: 'This one you have already.', offers: [{ connector: 'github', reason: 'To read issues' }] },
  ],
  ['many', { says: 'With these I could plan the whole evening.', offers: [CALENDAR, DRIVE] }],
]);

/** `connect locked`, `connect new`, `connect open`, `connect many`, or any connector's name. */
export const connectScript: Script = async (turn) => {
  const wanted = turn.rest.trim() || 'locked';
  const scene = offers.get(wanted) ?? {
    says: `I could use ${wanted} for that.`,
    offers: [{ connector: wanted, reason: 'To show how it is connected' }],
  };
  await turn.say(scene.says);
  const [first] = scene.offers;
  turn.transcript.append({
    kind: 'send-message',
    message:
      scene.offers.length === 1
        ? { type: 'connector', ...first }
        : { type: 'connectors', connectors: scene.offers },
    ...(turn.speaker.id !== turn.prompt.agentId && { author: turn.speaker }),
  });
};
