import { letterTo } from '../../agent-requests/draftSamples.ts';
import { markdownAnswer } from '../../scripted-bot/scripts/richAnswers.ts';
import type { StartingBot } from './startingBot.ts';
import { botIds } from './startingIds.ts';

const HOUR = 60;
const DAY = 24 * HOUR;

const sortByDay = `And the pile is quickly sorted. This script:

1. reads the day from each photo,
2. makes a folder for it, such as \`2026-10-03\`,
3. moves the photo there under its own name.

\`\`\`js:sort-by-day.mjs
for (const name of await readdir('.')) {
  if (!isPhoto(name)) continue;
  const day = (await takenAt(name)).slice(0, 10);
  await mkdir(day, { recursive: true });
  await rename(name, \`\${day}/\${name}\`);
}
\`\`\``;

const whatToPack = `Not much. The path is **eleven kilometres**, with one steep part.

- **To wear**
  - shoes with a grip
  - a thin raincoat
- **To carry**
  - a litre of water each
  - lunch, since the only café is at the end

> Low tide is at 12:40. For an hour on either side, you can cross the bay on the sand.`;

export const everydayPins = [botIds.coast, botIds.box];

/** The Bots for people who try the app. */
export const everydayBots: StartingBot[] = [
  {
    id: botIds.box,
    name: 'Otis',
    description: 'Keeps the house running: repairs, bills and the odd reminder.',
    avatarShape: 'pumpkin',
    avatarColor: 'yellow',
    runsOn: 'box',
    talk: [
      { from: 'user', text: 'The kitchen tap is dripping again.', minutesAgo: 2 * DAY },
      {
        from: 'bot',
        text: 'Gwyn can come on Thursday between nine and eleven. Shall I say yes?',
        minutesAgo: 2 * DAY - 1,
      },
      { from: 'user', text: 'Yes please', minutesAgo: 2 * DAY - 4 },
      { from: 'bot', text: 'Booked, and it’s in your calendar.', minutesAgo: 2 * DAY - 5 },
      { from: 'user', text: 'Can you ask the plumber to come on Friday instead?', minutesAgo: 8 },
      {
        from: 'bot',
        text: 'Here’s a note to the plumber. I kept the morning, since you’re out after two.',
        minutesAgo: 6,
        request: (user) => letterTo('Gwyn', user),
      },
    ],
    awaits: 'A draft to send',
  },
  {
    id: botIds.pip,
    name: 'Pip',
    description: 'Looks after everything that grows on the balcony.',
    avatarShape: 'dome',
    avatarColor: 'green',
    runsOn: 'box',
    talk: [
      { from: 'user', text: 'Will I have to water this week?', minutesAgo: 5 * DAY + 4 },
      {
        from: 'bot',
        text: 'For a few days, yes. Then the rain takes over.',
        minutesAgo: 5 * DAY + 3,
        card: { kind: 'weather' },
      },
      { from: 'user', text: 'What can I still sow this month?', minutesAgo: 5 * DAY },
      {
        from: 'bot',
        text: '**Spinach**, **lamb’s lettuce** and **radishes**. They all like it cool.',
        minutesAgo: 5 * DAY - 1,
      },
      { from: 'bot', text: 'The basil needs water today', minutesAgo: 32 },
    ],
    unreadCount: 1,
  },
  {
    id: botIds.server,
    name: 'Juniper',
    description: 'Plans days out, and keeps the photos from them in order.',
    avatarShape: 'clover',
    avatarColor: 'purple',
    runsOn: 'server',
    talk: [
      { from: 'user', text: 'What should I pack for a day on the cliffs?', minutesAgo: 2 * HOUR + 9 },
      { from: 'bot', text: whatToPack, minutesAgo: 2 * HOUR + 8, reactions: [{ emoji: '🙏', by: 'me' }] },
      { from: 'user', text: 'perfect, thank you', minutesAgo: 2 * HOUR + 2 },
      { from: 'bot', text: 'Have a good walk', minutesAgo: 2 * HOUR },
    ],
  },
  {
    id: botIds.marlow,
    name: 'Marlow',
    description: 'Finds trains, rooms and tables.',
    avatarShape: 'pebble',
    avatarColor: 'orange',
    runsOn: 'box',
    talk: [
      { from: 'user', text: 'Three nights in Porto, three weeks from now?', minutesAgo: DAY + 50 },
      {
        from: 'bot',
        text: 'These are all a short walk from the river:',
        minutesAgo: DAY + 49,
        card: { kind: 'hotels' },
      },
      { from: 'user', text: 'And a table for the first evening', minutesAgo: DAY + 41 },
      {
        from: 'bot',
        text: '**Tasca Azul** has one at half past seven.',
        minutesAgo: DAY + 40,
        card: { kind: 'dining' },
      },
      { from: 'user', text: 'Something small by the sea, Friday to Monday?', minutesAgo: DAY + 30 },
      {
        from: 'bot',
        text: 'There are two left:\n\n| | Sea view | Per night |\n| --- | --- | ---: |\n| Harbour room | yes | 84 |\n| Cabin on the cliff | from the bed | 96 |',
        minutesAgo: DAY + 28,
      },
      { from: 'user', text: 'The cabin!', minutesAgo: DAY + 3 },
      { from: 'bot', text: 'The cabin is booked until Monday', minutesAgo: DAY },
    ],
  },
  {
    id: botIds.wren,
    name: 'Wren',
    description: 'Adds things up and says what they mean.',
    avatarShape: 'cloud',
    avatarColor: 'blue',
    runsOn: 'server',
    talk: [
      { from: 'user', text: 'How long until the bike is paid off?', minutesAgo: 4 * DAY + 2 },
      { from: 'bot', text: markdownAnswer, minutesAgo: 4 * DAY },
      { from: 'bot', text: 'This week’s numbers are in the sheet', minutesAgo: 3 * DAY },
    ],
  },
  {
    id: botIds.bramble,
    name: 'Bramble',
    description: 'Draws, retouches and has opinions on colour.',
    avatarShape: 'star',
    avatarColor: 'magenta',
    runsOn: 'box',
    talk: [
      { from: 'user', text: 'I need a present for Mira', minutesAgo: 6 * DAY + 2 },
      {
        from: 'bot',
        text: 'Any of these would suit her flat:',
        minutesAgo: 6 * DAY,
        card: { kind: 'shopping', variant: 'many' },
      },
      { from: 'user', text: 'Could you draw our bay for the hallway?', minutesAgo: 5 * DAY + 20 },
      {
        from: 'bot',
        text: 'In the evening light, since that’s when you know it best.',
        minutesAgo: 5 * DAY + 18,
        picture: { name: 'bay.jpg', alt: 'The bay in the evening', width: 1200, height: 800 },
      },
      { from: 'user', text: 'Which blue for the door?', minutesAgo: 5 * DAY + 5 },
      {
        from: 'bot',
        text: 'The darker one. It looks even better in the rain, and it rains a lot',
        minutesAgo: 5 * DAY,
      },
    ],
  },
  {
    id: botIds.basil,
    name: 'Basil',
    description: 'Sits in the supper club’s group chat on your phone.',
    avatarShape: 'cloud',
    avatarColor: 'orange',
    runsOn: 'server',
    messagingGroup: 'joined',
    talk: [
      {
        from: 'bot',
        text: 'I have joined the supper club’s chat. My details show what is said there.',
        minutesAgo: 12 * DAY,
      },
    ],
  },
  {
    id: botIds.coast,
    name: 'Coast weekend',
    namedBy: 'user',
    description: 'Saturday by the sea.',
    avatarShape: 'blob',
    avatarColor: 'blue',
    runsOn: 'box',
    memberIds: [botIds.server, botIds.marlow],
    talk: [
      { from: 'user', text: 'Is Saturday dry enough for the coast walk?', minutesAgo: 5 },
      { from: 'user', text: 'And my photos from last time are still one big pile.', minutesAgo: 5 },
      {
        from: 'bot',
        member: botIds.marlow,
        text: 'Saturday is your day. It stays dry until late afternoon, so **set out by ten** and you’ll be home before the rain.',
        minutesAgo: 5,
      },
      { from: 'bot', member: botIds.server, text: sortByDay, minutesAgo: 3 },
      { from: 'user', text: 'Yes, and keep the blurry ones apart', minutesAgo: 2 },
      {
        from: 'bot',
        member: botIds.marlow,
        text: 'Two trains fit the walk. The **9:40** is direct and gets you to the harbour by half past ten.',
        minutesAgo: 1,
      },
    ],
  },
];
