import { botIds, startingBotIdFor } from '../../src/local-cloud/world/setup/startingIds.ts';

/** In the order in which they sign in. */
export const PEOPLE = [
  { userId: 1, name: 'Ada', fullName: 'Ada Lovelace', email: 'ada.lovelace@example.test' },
  { userId: 2, name: 'Bob', fullName: 'Bob', email: 'bob@example.test' },
] as const;

/** Each person has both. `calls` are the cloud's names for what the app asks about this kind of Bot. */
export const BOTS = [
  {
    name: 'Box Bot',
    id: botIds.box,
    calls: { send: 'sendPrompt', status: 'promptAcceptanceStatus', read: 'getAgentTranscriptTail' },
  },
  {
    name: 'Server Bot',
    id: botIds.server,
    calls: {
      send: 'SendOrvoBotUserMessage',
      status: 'GetOrvoBotSendStatus',
      read: 'ListOrvoBotTranscriptEntries',
    },
  },
] as const;

export type Person = (typeof PEOPLE)[number];
export type Bot = (typeof BOTS)[number];

export const agentIdOf = (person: Person, bot: Bot) => startingBotIdFor(person, bot.id);

/** A prompt says who wrote it to whom, so it shows wherever it doesn't belong. The Bots' answers repeat it. */
export const promptOf = (person: Person, bot: Bot, step: number) => `${openingOf(person, bot)}${step};`;

export const openingOf = (person: Person, bot: Bot) => `${person.name}-to-${bot.name.replace(' ', '')}-`;

export const promptsIn = (text: string): string[] => text.match(/(Ada|Bob)-to-(Box|Server)Bot-\d+;/g) ?? [];
