import { standardAvatarShapes } from '../../../foundation/model/bots/avatarShapes.ts';
import type { StartingBot } from './startingBot.ts';
import { seededId } from './startingIds.ts';

const firstNames = ['Amber', 'Basil', 'Cleo', 'Dara', 'Elm', 'Fern', 'Gus', 'Hazel', 'Ivo', 'June', 'Kit'];
const lastNames = ['Finch', 'Marsh', 'Reed', 'Stone', 'Vale', 'West', 'Wood'];
const colors = ['purple', 'blue', 'cyan', 'green', 'yellow', 'orange', 'red', 'magenta'];
const messages = [
  'The list is ready.',
  'I moved the meeting to Thursday, since the room is taken on Wednesday. Everybody has said yes, and the agenda is in the invitation.',
  'Two of the three are in. The last one wants a signature.',
  '**Done.** The files are where you left them.',
  'Nothing new today',
];

/** The same Bots each time, so that measurements can be compared. */
export function manyBots(count: number): StartingBot[] {
  return Array.from({ length: Math.max(0, count) }, (_, at): StartingBot => {
    const minutesAgo = 3 + at * 47;
    const round = Math.floor(at / (firstNames.length * lastNames.length));
    return {
      id: seededId(`Bot ${at + 1}`),
      name: `${of(firstNames, at)} ${of(lastNames, at)}${round > 0 ? ` ${round + 1}` : ''}`,
      description: 'One of many',
      avatarShape: of(standardAvatarShapes, at),
      avatarColor: of(colors, at),
      runsOn: at % 3 === 2 ? 'server' : 'box',
      talk: [
        { from: 'user', text: 'How far are you?', minutesAgo: minutesAgo + 2 },
        { from: 'bot', text: of(messages, at), minutesAgo },
      ],
      ...(at % 4 === 0 && { unreadCount: 1 + (at % 3) }),
      ...(at % 9 === 5 && { awaits: 'Needs an answer' }),
    };
  });
}

const of = <T>(choices: readonly T[], at: number): T => choices[at % choices.length] as T;
