import type { Script, Turn } from '../scripted-bot/turn.ts';

interface Offer {
  connector: string;
  reason: string;
}

const CALENDAR: Offer = { connector: 'calendar', reason: 'To see when you are free on Friday' };
const DRIVE: Offer = { connector: 'drive', reason: 'To find the recipe that you saved' };

interface Scene {
  says: string;
  offers: readonly Offer[];
}

const scenes = new Map<string, Scene>([
  ['locked', { says: 'I can find a time myself once I can see your calendar.', offers: [CALENDAR] }],
  ['new', { says: 'The recipe must be in your files. May I look?', offers: [DRIVE] }],
  [
    'open',
    { says: 'You already have this one.', offers: [{ connector: 'github', reason: 'To read issues' }] },
  ],
  ['many', { says: 'With these I could plan the whole evening.', offers: [CALENDAR, DRIVE] }],
]);

export async function offerConnectors(turn: Turn, { says, offers }: Scene): Promise<void> {
  await turn.say(says);
  const [first] = offers;
  turn.transcript.append({
    kind: 'send-message',
    message:
      offers.length === 1 ? { type: 'connector', ...first } : { type: 'connectors', connectors: offers },
    ...(turn.speaker.id !== turn.prompt.agentId && { author: turn.speaker }),
  });
}

/** `connect locked`, `connect new`, `connect open`, `connect many`, or any connector's name. */
export const connectScript: Script = (turn) => {
  const wanted = turn.rest.trim() || 'locked';
  const scene = scenes.get(wanted) ?? {
    says: `I could use ${wanted} for that.`,
    offers: [{ connector: wanted, reason: 'To show how it is connected' }],
  };
  return offerConnectors(turn, scene);
};
